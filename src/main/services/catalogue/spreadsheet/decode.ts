// Decodes a text file. Spreadsheet programs save plain CSV in the code page of their computer, and
// the file doesn't name it. A code page is right if its languages could have written all the words.

const latin = (letters: string): RegExp => new RegExp(`^[a-z${letters}]+$`, 'iu');

/** What words look like in the languages of each code page. */
const CODE_PAGES: Record<string, Record<string, RegExp>> = {
  'windows-1252': {
    fr: latin('àâæçèéêëîïôœùûüÿ'),
    de: latin('äöüß'),
    es: latin('áéíñóúü'),
    pt: latin('àáâãçéêíóôõú'),
    it: latin('àèéìíòóùú'),
    nl: latin('áèéëïóöü'),
    da: latin('åæøéäöü'),
    fi: latin('åäöšž'),
    is: latin('áéíóúýþæöð'),
  },
  'windows-1250': {
    pl: latin('ąćęłńóśźż'),
    cs: latin('áčďéěíňóřšťúůýž'),
    sk: latin('áäčďéíĺľňóôŕšťúýž'),
    hu: latin('áéíóöőúüű'),
    ro: latin('ăâîșțşţ'),
    hr: latin('čćđšž'),
  },
  // Longer words have a vowel.
  'windows-1251': { ru: /^(?=..?$|.*[аеёиоуыэюяіїє])\p{sc=Cyrl}+$/iu },
  // Longer words have an accent, unless in capitals. This "s" stands only at the end.
  'windows-1253': { el: /^(?!.*ς.)(?=.{1,3}$|\P{Ll}+$|.*[άέήίόύώϊϋΐΰ])\p{sc=Grek}+$/u },
  'windows-1254': { tr: latin('çğıİöşü') },
  // These letters stand only at the end.
  'windows-1255': { he: /^(?!\p{Mn}|.*[ךםןףץ].)[\p{sc=Hebr}\p{Mn}]+$/u },
  'windows-1256': { ar: /^[\p{sc=Arab}\p{Mn}]+$/u },
  'windows-1257': {
    lt: latin('ąčęėįšųūž'),
    lv: latin('āčēģīķļņšūž'),
    et: latin('äõöüšž'),
  },
  'windows-1258': { vi: latin('àáâãèéêìíòóôõùúýăđĩũơư\\p{Mn}') },
  // A consonant follows these vowels.
  'windows-874': { th: /^(?!\p{Mn}|.*\p{Mn}{3}|.*[เ-ไ](?![ก-ฮ]))\p{sc=Thai}+$/u },
  shift_jis: { ja: /^[A-Z]*[\p{sc=Hira}\p{sc=Kana}\p{sc=Han}ー]+$/u },
  'euc-kr': { ko: /^[A-Z]*\p{sc=Hang}+$/u },
  gbk: { zh: /^[A-Z]*\p{sc=Han}+$/u },
  big5: { 'zh-Hant': /^[A-Z]*\p{sc=Han}+$/u },
};

/** Languages that write like another one of the table. */
const ALIKE: Record<string, string> = Object.fromEntries(
  Object.entries({
    ru: 'uk be bg mk sr kk ky mn',
    ar: 'fa ur',
    hr: 'sl bs',
    da: 'nb nn no',
  }).flatMap(([language, others]) => others.split(' ').map((other) => [other, language])),
);

/** An HTML or XML table names its code page. */
const DECLARED = /^\s*<[\s\S]{0,1000}?(?:charset|encoding)=["']?([\w-]+)/i;
/** Of two bytes for each character, fewer than half are this high. Of small letters, most are. */
const SMALL_LETTERS = 0xe0;
const DOUBLE_BYTE = ['shift_jis', 'euc-kr', 'gbk', 'big5'];
const SAMPLE_LINES = 2000;
const MAX_FOREIGN_SHARE = 0.5;
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what marks a binary file.
const BINARY = /[\x00-\x08\x0e-\x19]/;
const NOT_ASCII = /[^\0-\x7f]/;
const BETWEEN_WORDS = /[\s\p{Pd}\p{Pi}\p{Pf}!-@[-`{-~…·]+/u;
/** "m²", "£5" and "Nº", but not "Mas³o", which is Polish. */
const SIGNS_AROUND = /^[^\p{L}\p{M}\p{C}]+|[^\p{L}\p{M}\p{C}]*[ºª]?$/gu;
/** All letters are capitals, or at most the first. */
const USUAL_CASE = /^(?:\P{Ll}*|\p{Lu}?\P{Lu}*)$/u;

export class UnknownCodePage extends Error {
  constructor() {
    super('The letters of that file are unclear. Save it as a workbook or as "CSV UTF-8".');
  }
}

function languageOf(locale: string): string {
  const { language, script } = new Intl.Locale(locale).maximize();
  const written = script === 'Hant' ? 'zh-Hant' : (ALIKE[language] ?? language);
  // English and most others that aren't listed use the Western code page.
  return Object.values(CODE_PAGES).some((languages) => written in languages) ? written : 'fr';
}

function decodeWith(codePage: string, bytes: Uint8Array): string | null {
  try {
    return new TextDecoder(codePage, { fatal: true }).decode(bytes);
  } catch {
    return null;
  }
}

/** The share of the words with other letters than a to z that none of the languages could have. */
function foreignShare(text: string, languages: RegExp[]): number {
  const all = text.split(BETWEEN_WORDS).map((word) => word.replace(SIGNS_AROUND, ''));
  const words = [...new Set(all)].filter((word) => NOT_ASCII.test(word));
  const isOwn = (word: string) =>
    USUAL_CASE.test(word) && languages.some((letters) => letters.test(word));
  return words.filter((word) => !isOwn(word)).length / Math.max(1, words.length);
}

/** Returns the code page that fits best. If several do, the computer's own is taken. */
function findCodePage(bytes: Buffer, locale: string): string | undefined {
  const lines = bytes.toString('latin1').split('\n');
  const telling = lines.filter((line) => NOT_ASCII.test(line)).slice(0, SAMPLE_LINES);
  const sample = Buffer.from(telling.join('\n'), 'latin1');
  const high = sample.filter((byte) => byte > 0x7f);
  const isSingleByte = high.filter((byte) => byte >= SMALL_LETTERS).length > high.length / 2;
  const language = languageOf(locale);
  const pages = Object.entries(CODE_PAGES).flatMap(([name, languages]) => {
    const text = decodeWith(name, sample);
    if (text === null || (isSingleByte && DOUBLE_BYTE.includes(name))) return [];
    // Turkish words that are read in the wrong code page look Icelandic.
    const { is, ...others } = languages;
    const usual = Object.values(language === 'is' ? languages : others);
    return [{ name, text, isOwn: language in languages, foreign: foreignShare(text, usual) }];
  });
  const least = Math.min(MAX_FOREIGN_SHARE, ...pages.map(({ foreign }) => foreign));
  const best = pages.filter(({ foreign }) => foreign === least);
  const isClear = new Set(best.map(({ text }) => text)).size === 1;
  return (best.find(({ isOwn }) => isOwn) ?? (isClear ? best[0] : undefined))?.name;
}

/** Throws for a binary file. */
export function decodeText(
  bytes: Buffer,
  locale = new Intl.DateTimeFormat().resolvedOptions().locale,
): string {
  // Excel writes "Unicode text" as UTF-16.
  const isUtf16 = bytes[0] === 0xff && bytes[1] === 0xfe;
  const unicode = decodeWith(isUtf16 ? 'utf-16le' : 'utf-8', bytes);
  if (BINARY.test(unicode ?? bytes.toString('latin1'))) throw new Error('This is a binary file.');
  if (unicode !== null) return unicode;
  const codePage = DECLARED.exec(bytes.toString('latin1'))?.[1] ?? findCodePage(bytes, locale);
  const text = codePage && decodeWith(codePage, bytes);
  if (!text) throw new UnknownCodePage();
  return text.normalize('NFC');
}
