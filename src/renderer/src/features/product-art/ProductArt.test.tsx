import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { CATALOGUES } from '../../../../main/services/setup/samples';

vi.stubGlobal('window', { api: { mediaBase: 'https://till.invalid/media/' } });
const { ProductArt } = await import('./ProductArt');

test('shows the photo, and the drawing where there is none', () => {
  const photo = renderToStaticMarkup(<ProductArt name="Latte" imagePath="C:\pictures\a b.webp" />);
  expect(photo).toContain('src="https://till.invalid/media/a%20b.webp"');
  expect(photo).not.toContain('<svg');
  expect(renderToStaticMarkup(<ProductArt name="Latte" imagePath="" />)).toContain('<svg');
});

test('pictures side by side keep their own paint', () => {
  const names = Object.values(CATALOGUES).flatMap((shelves) =>
    shelves.flatMap(({ items }) => items.map(({ name }) => name)),
  );
  const page = renderToStaticMarkup(names.map((name) => <ProductArt key={name} name={name} />));
  const ids = [...page.matchAll(/ id="([^"]+)"/g)].map(([, id]) => id);
  const used = [...page.matchAll(/url\(#([^)]+)\)/g)].map(([, id]) => id);
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids).toEqual(expect.arrayContaining([...new Set(used)]));
  expect(page).not.toMatch(/NaN|undefined/);
});
