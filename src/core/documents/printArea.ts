import { useEffect } from 'react';
import { MM, type Paper } from './paper';
import { paperCopy } from './paperCopy';

/** The claims on what the browser prints, the newest last: that of a panel above the page's own. */
const claims: { id: string; paper: Paper }[] = [];
let style: HTMLStyleElement | undefined;
/** What a button prints, whatever else is on the screen. */
let asked: string | null = null;

const mm = (lengths: readonly number[]) => lengths.map(length => `${length}mm`).join(' ');

function pageRules(id: string, paper: Paper, height: number, isMeasured: boolean): string[] {
  const { width, margin } = paper;
  const area = `#${CSS.escape(id)}`;
  // A measured sheet keeps its margins inside, where they were measured.
  const sheet = isMeasured
    ? ''
    : `padding: 0 !important; min-height: ${height - margin[0] - margin[2] - 1}mm !important;`;
  return [
    `@page { size: ${mm([width, height])}; margin: ${isMeasured ? 0 : mm(margin)}; }`,
    `@media print {
  body *:not(:has(${area}), ${area}, ${area} *) { display: none !important; }
  :has(${area}) {
    display: block !important; position: static !important; width: auto !important; height: auto !important;
    min-width: 0 !important; max-width: none !important; min-height: 0 !important; max-height: none !important;
    margin: 0 !important; padding: 0 !important; border: 0 !important; overflow: visible !important;
    transform: none !important; translate: none !important; scale: none !important; opacity: 1 !important; background: #fff !important; box-shadow: none !important;
  }
  ${area} { position: static !important; margin: 0 !important; padding: 0 !important; gap: 0 !important; }
  ${area}, ${area} * { print-color-adjust: exact; -webkit-print-color-adjust: exact; }
  ${area} [data-sheet] {
    width: auto !important; margin: 0 !important; border: 0 !important; box-shadow: none !important;
    break-before: page; ${sheet}
  }
}`,
  ];
}

/** How long a receipt is on paper, which shows parts that the screen doesn't. */
function measure(id: string, width: number): number {
  const element = document.getElementById(id);
  if (!element) return width;
  const bench = document.createElement('div');
  bench.style.cssText = `position:absolute;left:-9999px;top:0;width:${width}mm`;
  bench.append(paperCopy(element));
  document.body.append(bench);
  const height = Math.ceil(bench.offsetHeight / MM) + 1;
  bench.remove();
  // A page that is wider than high comes out of the printer on its side.
  return Math.max(height, width + 1);
}

function applyRules(): void {
  const claim = asked ? claims.findLast(({ id }) => id === asked) : claims.at(-1);
  style ??= document.createElement('style');
  // Behind all other styles, and empty again.
  document.head.append(style);
  if (!claim) return;
  const { id, paper } = claim;
  const height = paper.height ?? measure(id, paper.width);
  // Not as the element's text: that is copied into print windows, which hold another document.
  for (const rule of pageRules(id, paper, height, paper.height === undefined)) style.sheet!.insertRule(rule);
}

/**
 * Prints the page for one of its elements: by the claim on it, else by the screen's own print rules. Whoever prints into
 * a file finds the title as its name.
 */
export function printPageFor(id: string, title = document.title): void {
  asked = id;
  applyRules();
  const pageTitle = document.title;
  document.title = title;
  // On phones printing goes on after the call has returned.
  window.addEventListener(
    'afterprint',
    () => {
      asked = null;
      document.title = pageTitle;
      applyRules();
    },
    { once: true },
  );
  window.print();
}

/**
 * While the caller is on the screen, the browser prints one element of it and nothing else, on its own paper, from the
 * top left corner, however deep it lies in panels, scaled or scrolled. The newest caller wins.
 */
export function usePrintArea(id: string, paper: Paper): void {
  useEffect(() => {
    const claim = { id, paper };
    claims.push(claim);
    if (claims.length === 1) window.addEventListener('beforeprint', applyRules);
    applyRules();
    return () => {
      claims.splice(claims.indexOf(claim), 1);
      if (claims.length === 0) window.removeEventListener('beforeprint', applyRules);
      applyRules();
    };
  }, [id, paper]);
}
