import type { BrandingConfig } from '@/core/branding/brandingConfig';
import { escapeHtml, sanitizeHtml } from '@/core/lib/html';

export type FooterBranding = Partial<Pick<BrandingConfig, 'printFooter' | 'poweredBy' | 'appDescription'>>;

/** The last line of a report: small, centred, on one page with nothing below it. */
export const closingLine = (html: string): string =>
  `<div style="margin-top:14px;padding-top:6px;border-top:1px dashed #cbd5e1;text-align:center;font-size:9px;color:#64748b;break-inside:avoid;break-before:avoid">${html}</div>`;

/** Names the system, or says what the school has set in its place. */
export function reportFooter(branding: FooterBranding = {}, year = new Date().getFullYear()): string {
  const { printFooter, poweredBy, appDescription } = branding;
  if (printFooter) return closingLine(sanitizeHtml(printFooter));
  const name = escapeHtml(poweredBy || 'taviNelo');
  const purpose = escapeHtml(appDescription || 'Sistem Informasi Sekolah Modern');
  return closingLine(`Dicetak secara otomatis menggunakan <b>${name}</b> - ${purpose} © ${year}`);
}

/** The style of `uprightHead`s; `height` is that of their row, `lines` what their second part may take. */
export const uprightStyle = (height: number, lines = 1): string => `
th.tegak{position:relative;height:${height}px;padding:0!important}
th.tegak span{position:absolute;bottom:4px;left:50%;width:${height - 8}px;font-size:7px;line-height:8px;letter-spacing:0;text-align:left;text-transform:none;transform-origin:0 100%;transform:rotate(-90deg) translateY(50%)}
th.tegak i,th.tegak b{display:block;overflow:hidden;font-style:normal;text-overflow:ellipsis;white-space:nowrap}
th.tegak b{max-height:${lines * 8}px;${lines > 1 ? 'white-space:normal' : ''}}
`;

/** A column's name that stands upright, for columns as narrow as a score: what it belongs to, and below that its own. */
export const uprightHead = (first: string, second = ''): string =>
  `<th class="tegak"><span><i>${escapeHtml(first)}</i>${second && `<b>${escapeHtml(second)}</b>`}</span></th>`;

/** How a list without numbers names its students: whoever has a namesake there, with the own number. */
export function namedApart(students: readonly { nis: string | null; nama: string | null }[]) {
  const names = students.map(({ nama }) => nama?.toLowerCase());
  const twins = new Set(names.filter((name, at) => names.indexOf(name) !== at));
  return ({ nis, nama }: (typeof students)[number]) =>
    twins.has(nama?.toLowerCase()) ? `${nama ?? '-'} (${nis ?? '-'})` : (nama ?? '-');
}
