import { escapeHtml } from '@/core/lib/html';
import type { FinanceLetterhead } from '../shared/financeLetterhead';
import { type AuditDetailRecord, detailRows } from './detailRows';

/** The dialog itself on paper, under the school's letterhead. */
export function detailHtml(record: AuditDetailRecord, kop: FinanceLetterhead): string {
  const isCentred = kop.align === 'center';
  const logo = kop.logo
    ? `<img src="${escapeHtml(kop.logo)}" alt="" style="width:80px;height:80px;object-fit:contain">`
    : '';
  const rows = detailRows(record)
    .filter(({ onlyPaper }) => !onlyPaper)
    .map(
      ({ label, value, isMain }) =>
        `<div style="display:flex;justify-content:space-between;gap:16px;padding:8px 0;border-bottom:1px solid #cbd5e1;break-inside:avoid"><span>${label}</span><b style="text-align:right;overflow-wrap:anywhere${isMain ? ';font-size:13pt' : ''}">${escapeHtml(value || '-')}</b></div>`,
    );
  return `<div style="color:#000;font-size:10.5pt">
<div style="display:flex;align-items:center;gap:16px;${kop.align === 'right' ? 'flex-direction:row-reverse;' : ''}padding-bottom:10px;border-bottom:4px double #000;margin-bottom:16px">
${logo}<div style="flex:1;text-align:${isCentred ? 'center' : kop.align}">
<div style="font-weight:700;font-size:${kop.size1 || 14}px">${escapeHtml(kop.baris1)}</div>
<div style="font-weight:900;text-transform:uppercase;letter-spacing:0.04em;font-size:${kop.size2 || 24}px">${escapeHtml(kop.baris2)}</div>
<div style="font-size:${kop.size3 || 12}px">${escapeHtml(kop.baris3)}</div>
</div></div>
${rows.join('')}
</div>`;
}
