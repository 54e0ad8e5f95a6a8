/*
 * Renders product pictures to static markup and checks the resulting text, so no DOM is needed.
 * The stub for `window` has to be in place before the component loads, hence the dynamic import: a
 * static one would run before the stub. The cases cover photo against drawing, then the whole
 * sample catalogue.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it, vi } from 'vitest';
import { CATALOGUES } from '../../../../main/services/setup/samples';

vi.stubGlobal('window', { api: { mediaBase: 'https://till.invalid/media/' } });
const { ProductArt } = await import('./ProductArt');

it('renders the photo, or a drawing when there is none', () => {
  const photo = renderToStaticMarkup(<ProductArt name="Latte" imagePath="C:\pictures\a b.webp" />);
  expect(photo).toContain('src="https://till.invalid/media/a%20b.webp"');
  expect(photo).not.toContain('<svg');
  expect(renderToStaticMarkup(<ProductArt name="Latte" imagePath="" />)).toContain('<svg');
});

it('renders every sample product with unique gradient ids and valid numbers', () => {
  const names = Object.values(CATALOGUES).flatMap((categories) =>
    categories.flatMap(({ items }) => items.map(({ name }) => name)),
  );
  // All products share one render, so that ids clashing between two drawings show up as
  // duplicates.
  const page = renderToStaticMarkup(names.map((name) => <ProductArt key={name} name={name} />));
  const ids = [...page.matchAll(/ id="([^"]+)"/g)].map(([, id]) => id);
  const used = [...page.matchAll(/url\(#([^)]+)\)/g)].map(([, id]) => id);
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids).toEqual(expect.arrayContaining([...new Set(used)]));
  expect(page).not.toMatch(/NaN|undefined/);
});
