/** "Ani Putri (Sakit)": every word begins with a capital, as in no sentence. */
const NAME = /^\p{Lu}\S*(?: \p{Lu}\S*)*(?: \([^)]*\))*$/u;

/** The single names of a text that holds nothing else; null for sentences and counts. */
export function namesIn(text: string): string[] | null {
  const parts = text.split(',').map(part => part.trim());
  return parts.length > 1 && parts.every(part => NAME.test(part)) ? parts : null;
}

export interface BriefingSection {
  type: 'pin' | 'schedule' | 'search' | 'bulb' | 'default';
  /** Empty for `default`. */
  title: string;
  paragraphs: string[];
  bullets: { label?: string; text: string }[];
  numbered: string[];
}

const SIGNS = { '📌': 'pin', '📋': 'schedule', '🔍': 'search', '💡': 'bulb' } as const;
const HEADING = /^(📌|📋|🔍|💡)\s*(.*)$/u;
const BULLET = /^[•-]\s*(.*)$/;
const NUMBERED = /^\d+[.)]\s*(.*)$/;
/** A short text before the first colon; one with a bracket belongs to a sentence or a time. */
const LABELLED = /^([^:(]{1,49}):(.*)$/;

function sectionOf(block: string): BriefingSection {
  const lines = block
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);
  const heading = HEADING.exec(lines[0]!);
  const section: BriefingSection = {
    type: heading ? SIGNS[heading[1] as keyof typeof SIGNS] : 'default',
    title: heading?.[2] ?? '',
    paragraphs: [],
    bullets: [],
    numbered: [],
  };
  for (const line of heading ? lines.slice(1) : lines) {
    const bullet = BULLET.exec(line)?.[1];
    const numbered = NUMBERED.exec(line)?.[1];
    if (bullet !== undefined) {
      const [, label, text] = LABELLED.exec(bullet) ?? [];
      section.bullets.push(
        label === undefined ? { text: bullet } : { label: label.trim(), text: text!.trim() },
      );
    } else if (numbered !== undefined) section.numbered.push(numbered);
    else section.paragraphs.push(line);
  }
  return section;
}

/** A briefing's narrative, cut at its blank lines. */
export const parseBriefingSections = (text: string | null | undefined): BriefingSection[] =>
  (text ?? '')
    .split(/\n\s*\n/)
    .filter(block => block.trim())
    .map(sectionOf);
