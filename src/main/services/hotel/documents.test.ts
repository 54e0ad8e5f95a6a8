import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { GuestDocument, GuestDocumentInput } from '@shared/routes/stay';
import { MAX_DOCUMENT_BYTES } from '@shared/stay';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { startHotel, type TestHotel } from '../../../../test/hotel';
import { sql } from '../../database/sql';
import { getDb, mediaDir } from '../../database/store';

let hotel: TestHotel;

beforeEach(async () => {
  hotel = await startHotel();
});
afterEach(() => hotel.till.stop());

const file = (type: string, bytes: string | Buffer = 'scan'): GuestDocumentInput => ({
  kind: 'id_proof',
  data: `data:${type};base64,${Buffer.from(bytes).toString('base64')}`,
});
const PDF = file('application/pdf');
const add = (sessionId: string, documents: GuestDocumentInput[]) =>
  hotel.till.ask('stay:addDocuments', { sessionId, documents }, hotel.cashier);
const storedFiles = () => readdirSync(mediaDir()).filter((name) => name.startsWith('guest-'));

it('stores documents as files, in order, twenty to a request', async () => {
  const { session } = await hotel.checkIn({
    documents: [
      { ...file('image/jpeg', 'front'), name: 'passport.jpg', guestName: ' Lena ' },
      { ...file('image/gif'), kind: 'photo' },
      file('application/pdf', Buffer.alloc(MAX_DOCUMENT_BYTES)),
    ],
  });
  expect(session.stay?.documents).toBe(3);
  const documents = await add(session.id, Array(25).fill(PDF));
  expect(documents).toHaveLength(23);
  expect(documents.slice(0, 3)).toMatchObject([
    {
      label: 'passport.jpg',
      guestName: 'Lena',
      tableCode: '101',
      path: expect.stringMatching(/jpg$/),
    },
    { label: 'Guest photo', kind: 'photo', mime: 'image/gif' },
    { label: 'ID proof', path: expect.stringMatching(/\.pdf$/) },
  ]);
  expect(readFileSync(documents[0]?.path ?? '', 'utf8')).toBe('front');
});

it('stores nothing when one document is refused or fails', async () => {
  const { session } = await hotel.checkIn({ tableId: '102' });
  const refusals: [GuestDocumentInput, string][] = [
    [null as never, 'A document came through empty.'],
    [file('application/pdf', ''), 'A document came through empty.'],
    [file('image/svg+xml'), 'Documents have to be photos (JPG, PNG) or PDF files.'],
    [file('image/png', Buffer.alloc(MAX_DOCUMENT_BYTES + 1)), 'A document is larger than 10 MB.'],
    [{ ...PDF, label: 'fails' }, 'The row was refused.'],
  ];
  getDb().exec(`CREATE TEMP TRIGGER failing BEFORE INSERT ON guest_documents
    WHEN NEW.label = 'fails' BEGIN SELECT RAISE(ABORT, 'The row was refused.'); END`);
  for (const [bad, error] of refusals) {
    await expect(hotel.checkIn({ documents: [PDF, bad] })).rejects.toThrow(error);
    await expect(add(session.id, [PDF, bad])).rejects.toThrow(error);
  }
  expect(storedFiles()).toEqual([]);
  expect(await add(session.id, [])).toEqual([]);
  expect((await hotel.room())?.session).toBeNull();
});

it('deletes a removed document’s file, and never touches a file outside the media folder', async () => {
  const { till, cashier, manager } = hotel;
  const { session } = await hotel.checkIn();
  const [own, foreign, lost] = (await add(session.id, [PDF, PDF, PDF])) as [
    GuestDocument,
    GuestDocument,
    GuestDocument,
  ];
  const outside = `${mediaDir()}/../private.pdf`;
  writeFileSync(outside, 'private');
  sql('UPDATE guest_documents SET path = ? WHERE id = ?').run(outside, foreign.id);
  rmSync(lost.path);
  const open = ({ id }: GuestDocument) => till.ask('stay:openDocument', { id }, cashier);
  await expect(open(foreign)).rejects.toThrow('That document file is missing.');
  await expect(open(lost)).rejects.toThrow('That document file is missing.');

  for (const { id } of [own, foreign, lost, own]) {
    await till.ask('stay:removeDocument', { id }, manager);
  }
  expect(existsSync(own.path)).toBe(false);
  expect(existsSync(outside)).toBe(true);
  expect(await add(session.id, [])).toEqual([]);
  await expect(open(own)).rejects.toThrow('That document no longer exists.');
});

it('finds and deletes the files after the data has moved, even from another system', async () => {
  const { till, cashier, manager } = hotel;
  const { session } = await hotel.checkIn({ documents: [PDF, PDF] });
  const folders = ['/home/old/media/', 'D:\\Pelluvo\\media\\'];
  for (const [index, name] of storedFiles().entries()) {
    sql('UPDATE guest_documents SET path = ? WHERE instr(path, ?)').run(
      folders[index] + name,
      name,
    );
  }
  const { documents } = await till.ask('stay:detail', { sessionId: session.id }, cashier);
  expect(documents.map(({ path }) => readFileSync(path, 'utf8'))).toEqual(['scan', 'scan']);
  for (const { id } of documents) await till.ask('stay:removeDocument', { id }, manager);
  expect(storedFiles()).toEqual([]);
});
