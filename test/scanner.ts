// A barcode scanner for the window tests.
import type { Page } from 'playwright-core';

/**
 * Types the code and Enter wherever the focus is. All keys are sent at once: waiting for each one
 * would make the burst look like a person typing on a busy machine.
 */
export async function scan(page: Page, code: string): Promise<void> {
  await Promise.all([...code, 'Enter'].map((key) => page.keyboard.press(key)));
}
