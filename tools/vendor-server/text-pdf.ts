// A minimal PDF of plain text lines, for the practice invoices.

const LINE_HEIGHT = 16;
const MARGIN = 56;
const A4 = { width: 595, height: 842 };

/** The built-in fonts cover Latin-1 only. */
const pdfString = (text: string): string =>
  `(${text.replace(/[^\x20-\x7e\xa0-\xff]/gu, '?').replace(/[\\()]/g, '\\$&')})`;

/** One page, made longer than A4 when the lines need it. */
export function textPdf(lines: string[]): Buffer {
  const height = Math.max(A4.height, lines.length * LINE_HEIGHT + 2 * MARGIN);
  const text = lines.map((line) => `${pdfString(line)} '`).join('\n');
  const content = `BT /F1 11 Tf ${LINE_HEIGHT} TL ${MARGIN} ${height - MARGIN} Td\n${text}\nET`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${A4.width} ${height}] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>`,
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ];
  let pdf = '%PDF-1.4\n';
  let xref = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [index, object] of objects.entries()) {
    xref += `${String(pdf.length).padStart(10, '0')} 00000 n \n`;
    pdf += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  const trailer = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${pdf.length}\n%%EOF\n`;
  return Buffer.from(pdf + xref + trailer, 'latin1');
}
