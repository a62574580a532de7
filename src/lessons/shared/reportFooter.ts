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
