/*
 * Builds the HTML for printing one report row under the letterhead. The fields come from
 * detailRows, so their order and labels follow that function, and values are escaped before they
 * are joined into the markup.
 */
import { generateMasterKopHtml } from '@/core/documents/masterKopHtml';
import { escapeHtml } from '@/core/lib/html';
import type { MasterKopConfig } from '@/core/lib/letterhead';
import { type AuditDetailRecord, detailRows } from './detailRows';

/** The dialog itself on paper, under the school's letterhead. */
export function detailHtml(record: AuditDetailRecord, kop: MasterKopConfig): string {
  // Rows marked onlyPaper are dropped, so a zero income line doesn't show up here though the PDF
  // has it. Labels go in unescaped because they are literals in detailRows; values hold stored
  // text and must pass through escapeHtml. A null or empty value becomes a dash.
  const rows = detailRows(record)
    .filter(({ onlyPaper }) => !onlyPaper)
    .map(
      ({ label, value, isHighlight }) =>
        `<div style="display:flex;justify-content:space-between;gap:16px;padding:8px 0;border-bottom:1px solid #cbd5e1;break-inside:avoid"><span>${label}</span><b style="text-align:right;overflow-wrap:anywhere${isHighlight ? ';font-size:13pt' : ''}">${escapeHtml(value || '-')}</b></div>`,
    );
  return `<div style="color:#000;font-size:10.5pt">
${generateMasterKopHtml(kop)}
${rows.join('')}
</div>`;
}
