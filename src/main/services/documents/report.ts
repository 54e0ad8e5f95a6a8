// Saves a report, made of sections of label and value rows, as an A4 PDF.
import { LOCALE } from '@shared/locale';
import { SHEETS } from '@shared/paper';
import { POWERED_BY } from '@shared/receipt/brand';
import { esc, escText, join } from '@shared/receipt/format';
import type { PayloadOf } from '@shared/routes';
import type { ReportSection } from '@shared/routes/print';
import { withOffscreen } from '../../platform/pages';
import { listBranches } from '../accounts/branches';
import { getSetting } from '../core/settings';
import { receiptFonts } from './embedded';
import { asFileName, saveToDownloads } from './pdf';

/** Longer values are sentences and may wrap; shorter ones are amounts and must not. */
const MAX_UNWRAPPED_CHARS = 40;

function section({ heading, rows }: ReportSection): string {
  const cells = rows.map(([label, value]) => {
    const className = String(value).length > MAX_UNWRAPPED_CHARS ? 'value long' : 'value';
    return `<tr><td>${escText(label)}</td><td class="${className}">${escText(value)}</td></tr>`;
  });
  return `<h2>${esc(heading)}</h2><table>${cells.join('')}</table>`;
}

type Report = PayloadOf<'print:report'>;

function coveredBranch(branchId: string | undefined): string | undefined {
  const branches = listBranches();
  if (branchId) return branches.find(({ id }) => id === branchId)?.name;
  return branches.length > 1 ? 'All branches' : getSetting('branchName');
}

function reportHtml({ title, sections, branch }: Report): string {
  const shop = [getSetting('storeName'), coveredBranch(branch)];
  const subtitle = join([...shop, new Date().toLocaleString(LOCALE)], ' · ');
  return `<!doctype html>
<html><head><meta charset="utf-8"><title>${esc(title)}</title>
<style>${receiptFonts()}
*{box-sizing:border-box}
body{margin:0;padding:28px;color:#13211a;font:13px/1.45 Roboto,'Segoe UI',system-ui,sans-serif}
h1{margin:0;font:600 24px/1.25 Georgia,'Times New Roman',serif}
.about,.brand{color:#5c6e64}
h2{margin:24px 0 4px;font-size:11px;letter-spacing:0.06em;text-transform:uppercase;break-after:avoid}
table{width:100%;border-collapse:collapse}
tr{break-inside:avoid}
td{padding:6px 0;border-bottom:1px solid #dce5de;vertical-align:top;overflow-wrap:anywhere}
.value{padding-left:16px;text-align:right;font-weight:600;font-variant-numeric:tabular-nums;white-space:nowrap}
.long{width:55%;white-space:normal}
.brand{margin-top:28px;font-size:10px;text-align:center}
</style></head>
<body>
<h1>${esc(title)}</h1>
<div class="about">${esc(subtitle)}</div>
${sections.map(section).join('\n')}
<div class="brand">${esc(POWERED_BY)}</div>
</body></html>`;
}

export async function printReport(report: Report): Promise<string> {
  const html = reportHtml(report);
  const pdf = await withOffscreen(async (page) => {
    await page.load(html);
    return page.pdf({ size: SHEETS.a4 });
  });
  return saveToDownloads(`${asFileName(report.title).toLowerCase()}-${Date.now()}.pdf`, pdf);
}
