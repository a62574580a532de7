import type { SessionUser } from '@/core/session/sessionRecord';
import type { Icon } from '@/ui/icon';
import type { BriefingColor, BriefingScorecard, NeloLiveMetrik } from '../briefing/briefing';

export interface DrilldownItem {
  title: string;
  subtitle?: string;
  /** A short status word at the line's end. */
  tag?: string;
  tagColor?: BriefingColor | 'cyan';
  detail?: string;
}

/** What stands behind a figure of the briefing. */
export interface KpiDrilldown {
  title: string;
  subtitle: string;
  badgeValue: number | string;
  badgeLabel: string;
  color: BriefingColor;
  icon: Icon;
  items: DrilldownItem[];
  /** In place of the lines. */
  emptyMessage?: string;
  actionButton?: { label: string; path: string };
}

export interface DrilldownContext {
  card: BriefingScorecard;
  /** The homeroom class, "-" for other lenses. */
  kelas: string;
  metrik: NeloLiveMetrik;
  user: Pick<SessionUser, 'username' | 'nama'>;
}

/** A detail and the words of a card's caption that open it; without a value of its own it shows the card's. */
export type DrilldownCase = readonly [
  words: RegExp,
  build: (context: DrilldownContext) => Omit<KpiDrilldown, 'badgeValue'> & Partial<KpiDrilldown>,
];
