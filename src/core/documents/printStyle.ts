/*
 * Builds the styles and the footer that go around a printed document. The head starts with the
 * print style and adds the page's own style sheets on request; that order lets the print style
 * settle the cascade layers first. Utility classes are turned into rules once, when the module
 * loads, while paper direction and font address are read for each document. The footer is separate
 * markup, which the caller sets behind the body.
 */
import { clockWithPoint, formatShortDate } from '../lib/dates';
import { settings } from '../settings';
import { PAGE_MARGIN } from './paper';

/**
 * Ends the `font` shorthand of the body. When Inter is not available, the list falls through to a
 * system font.
 */
const FONT = "Inter, 'Inter Variable', ui-sans-serif, system-ui, sans-serif";

/**
 * One step is 4px: `spacing('mt', 'margin-top', [16])` gives `mt-16` the declaration
 * `margin-top:64px`.
 */
const spacing = (names: string, property: string, steps: number[]) =>
  Object.fromEntries(steps.map(step => [`${names}-${step}`, `${property}:${step * 4}px`]));

const colours = (name: string, property: string, values: Record<string, string>) =>
  Object.fromEntries(
    Object.entries(values).map(([shade, value]) => [`${name}-${shade}`, `${property}:${value}`]),
  );

/** The screen's utility classes that reports may count on, also when the page's own styles are not copied. */
const UTILITIES: Record<string, string> = {
  flex: 'display:flex',
  'flex-row': 'flex-direction:row',
  'flex-col': 'flex-direction:column',
  'flex-1': 'flex:1 1 0%',
  'shrink-0': 'flex-shrink:0',
  grid: 'display:grid',
  ...Object.fromEntries(
    [1, 2, 3, 4].map(count => [`grid-cols-${count}`, `grid-template-columns:repeat(${count},minmax(0,1fr))`]),
  ),
  'justify-between': 'justify-content:space-between',
  'justify-end': 'justify-content:flex-end',
  'justify-center': 'justify-content:center',
  'items-center': 'align-items:center',
  'items-end': 'align-items:flex-end',
  'items-start': 'align-items:flex-start',
  'w-full': 'width:100%',
  ...spacing('gap', 'gap', [1, 2, 3, 4, 5, 6, 8]),
  ...spacing('p', 'padding', [2, 3, 4, 5, 6, 8]),
  ...spacing('mb', 'margin-bottom', [2, 3, 4, 6, 8, 10]),
  ...spacing('mt', 'margin-top', [4, 6, 8, 12, 16]),
  'text-center': 'text-align:center',
  'text-right': 'text-align:right',
  'text-left': 'text-align:left',
  uppercase: 'text-transform:uppercase',
  'font-medium': 'font-weight:500',
  'font-semibold': 'font-weight:600',
  'font-bold': 'font-weight:700',
  'font-black': 'font-weight:900',
  'tracking-wider': 'letter-spacing:.05em',
  'tracking-widest': 'letter-spacing:.1em',
  'rounded-lg': 'border-radius:8px',
  'rounded-xl': 'border-radius:12px',
  'rounded-2xl': 'border-radius:16px',
  'rounded-full': 'border-radius:9999px',
  ...colours('bg', 'background-color', {
    'slate-50': '#f8fafc',
    'slate-100': '#f1f5f9',
    'slate-200': '#e2e8f0',
    'emerald-50': '#f0fdf4',
    'blue-50': '#eff6ff',
    'indigo-50': '#eef2ff',
    'rose-50': '#fff1f2',
    'amber-50': '#fffbeb',
    'gray-50': '#f9fafb',
    'gray-100': '#f3f4f6',
  }),
  ...colours('text', 'color', {
    'emerald-600': '#059669',
    'emerald-700': '#047857',
    'blue-600': '#2563eb',
    'blue-700': '#1d4ed8',
    'rose-600': '#e11d48',
    'rose-700': '#be123c',
    'rose-800': '#9f1239',
    'amber-600': '#d97706',
    'indigo-600': '#4f46e5',
    'slate-400': '#94a3b8',
    'slate-500': '#64748b',
    'slate-600': '#475569',
    'slate-700': '#334155',
    'slate-800': '#1e293b',
    'slate-900': '#0f172a',
  }),
  ...colours('border', 'border-color', {
    'slate-100': '#f1f5f9',
    'slate-200': '#e2e8f0',
    'slate-300': '#cbd5e1',
    'slate-800': '#1e293b',
  }),
};

/**
 * Names go into the selector unescaped, and `!important` lands behind the last declaration only.
 * An entry therefore needs a plain class name and a single declaration; `truncate`, `border-b-2`
 * and `print:hidden` are written out in buildPrintCss instead.
 */
const utilityRules = Object.entries(UTILITIES)
  .map(([name, declaration]) => `.${name}{${declaration}!important}`)
  .join('\n');

/**
 * The style at the head of every printed document. Its plain rules stand in a layer between the page's base styles and
 * its utilities: a report's tables get their grid, and a cell that asks for another look on the screen keeps it here.
 */
function buildPrintCss(landscape: boolean): string {
  // A sheet is drawn whole by its screen and looks on paper as it does there.
  const free = ':where(:not([data-sheet] *))';
  // Must stay ahead of all rules but layer statements, or browsers ignore the import. renderPdf
  // strips it by its exact form, double quotes and semicolon included, when the fonts don't answer
  // in time; another spelling would escape that.
  const font = settings.PRINT_FONT_URL && `@import url("${settings.PRINT_FONT_URL}");`;
  // The first naming of the layers fixes their rank, so page styles that use the same names later
  // can't change it. `:where` adds no weight: `table` with the exclusion counts as much as a bare
  // `table`. Rules below the layer block belong to no layer and beat ordinary layered ones.
  return `${font}
@layer theme, base, print, components, utilities;
@layer print {
  * { box-sizing: border-box; -webkit-print-color-adjust: exact; print-color-adjust: exact; }
  html, body { background: #fff; }
  body { margin: 0; color: #0f172a; font: 12px/1.45 ${FONT}; }
  table${free} { width: 100%; border-collapse: collapse; margin: 10px 0 16px; font-size: 11px; page-break-inside: auto; }
  tr${free} { page-break-inside: avoid; }
  th${free}, td${free} { border: 1px solid #cbd5e1; padding: 6px 8px; vertical-align: middle; }
  [data-sheet] { page: sheet; break-before: page; box-decoration-break: clone; -webkit-box-decoration-break: clone; }
  tr:nth-child(even) td${free} { background-color: #f8fafc; }
  th${free} { background-color: #f1f5f9; color: #0f172a; font-size: 10px; font-weight: 800; letter-spacing: .3px; text-transform: uppercase; }
}
${utilityRules}
.truncate{overflow:hidden!important;text-overflow:ellipsis!important;white-space:nowrap!important}
.border-b-2{border-bottom-width:2px!important;border-bottom-style:solid!important}
button,.print\\:hidden{display:none!important}
@page { size: A4 ${landscape ? 'landscape' : 'portrait'}; margin: ${PAGE_MARGIN}mm; }
@page sheet { margin: 0; }
@media print { body { margin: 0 !important; padding: 0 !important; } body:not(:has([data-sheet])) { padding: 0 1px !important; } }`;
}

/** The style sheets of the page, for documents that are drawn with the screen's own classes. */
function collectPageStyles(): string {
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')].map(link => {
    const copy = document.createElement('link');
    copy.rel = 'stylesheet';
    // The property gives the resolved address even where the attribute is relative, so the copy
    // doesn't depend on the base of the document it lands in.
    copy.href = link.href;
    return copy.outerHTML;
  });
  // Takes the written text only. Rules added through `insertRule`, as printArea does, stay behind
  // with the page.
  const blocks = [...document.querySelectorAll('style')].map(style => `<style>${style.textContent}</style>`);
  // Links come before blocks whatever their order on the page, so between rules of equal rank a
  // block's wins.
  return [...links, ...blocks].join('\n');
}

/** All styles of a printed document. */
export const printHead = (landscape: boolean, withPageStyles: boolean): string =>
  `<style>${buildPrintCss(landscape)}</style>${withPageStyles ? collectPageStyles() : ''}`;

/** Closes every printed document with the time of printing and its origin. */
export function buildPrintFooter(now = new Date()): string {
  // Styled inline, so it looks the same without the page's styles. The break rules ask for it to
  // stay in one piece and beside the content above, not alone on a last page.
  return `<div style="display:flex;justify-content:space-between;align-items:center;margin-top:20px;padding-top:6px;border-top:1px dashed #cbd5e1;color:#64748b;font-size:8px;break-inside:avoid;break-before:avoid">
  <span>Waktu Cetak: ${formatShortDate(now)} ${clockWithPoint(now)} WIB</span>
  <span><span style="display:inline-block;width:5px;height:5px;margin-right:4px;border-radius:50%;background:#2563eb;vertical-align:middle"></span>Dicetak melalui <b>Sistem TaviNelo</b></span>
</div>`;
}
