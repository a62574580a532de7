/*
 * Draws the dialog with the release notes of the running version. The modal supplies the frame and
 * the closing button, while Notes asks releaseNotes for the data and lays it out: highlight tiles,
 * type chips, the version's own notes, then older ones behind a toggle. Two pieces of local state
 * steer this, the chosen type and whether the older notes are unfolded. The chosen type narrows
 * only the current notes; tiles and older notes stay as they are.
 */
import {
  Bug,
  ChevronDown,
  CircleCheck,
  FileChartColumn,
  MessageCircleWarning,
  NotebookPen,
  Package,
  Rocket,
  ScanLine,
  School,
  Sparkles,
  Star,
  Wallet,
  Zap,
} from 'lucide-react';
import { type CSSProperties, useState } from 'react';
import { CURRENT_VERSION } from '@/core/app/version';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { cx } from '@/ui/cx';
import type { Icon } from '@/ui/icon';
import { Panel } from '@/ui/Panel';
import { getModuleLabel, type NoteType, type ReleaseNote, releaseNotes } from './changelog';

/**
 * The look of one note type. Its label goes on the badge of a note and filterLabel on the chip; a
 * chip wears chosen while it is pressed and tint otherwise, and tint also colours the icon box of
 * a current note.
 */
interface TypeLook {
  icon: Icon;
  label: string;
  filterLabel: string;
  tone: Tone;
  tint: string;
  chosen: string;
}

const TYPES: Record<NoteType, TypeLook> = {
  feature: {
    icon: Sparkles,
    label: 'Fitur Baru',
    filterLabel: '✨ Fitur Baru',
    tone: 'attention',
    tint: 'bg-attention-soft text-attention',
    chosen: 'bg-attention text-white',
  },
  improvement: {
    icon: Zap,
    label: 'Kenyamanan',
    filterLabel: '⚡ Kenyamanan',
    tone: 'good',
    tint: 'bg-good-soft text-good',
    chosen: 'bg-good text-white',
  },
  fix: {
    icon: Bug,
    label: 'Perbaikan',
    filterLabel: '🛠️ Perbaikan',
    tone: 'info',
    tint: 'bg-info-soft text-info',
    chosen: 'bg-info text-white',
  },
};
/**
 * The order of the rows above is the order of the chips, since Object.keys keeps insertion order
 * for names like these.
 */
const TYPE_NAMES = Object.keys(TYPES) as NoteType[];

/**
 * Takes any string because a note may also be of type 'security', which has no row in TYPES. Such
 * a note borrows the look and label of a fix.
 */
const getChangeTypeBadge = (type: string): TypeLook => TYPES[type as NoteType] ?? TYPES.fix;

/** Icon and colour family of a highlight; the first row whose key or module fits. */
const HIGHLIGHTS: { key?: string; module: string; icon: Icon; accent: string }[] = [
  { key: 'sarpras', module: 'Inventaris Sarpras', icon: Package, accent: 'sky' },
  { key: 'banner', module: 'Launcher & Ekosistem', icon: Rocket, accent: 'cyan' },
  { key: 'rapor', module: 'E-Raport', icon: FileChartColumn, accent: 'fuchsia' },
  { key: 'wa', module: 'Detektor Remedial', icon: MessageCircleWarning, accent: 'emerald' },
  { key: 'jurnal', module: 'Riwayat Jurnal', icon: NotebookPen, accent: 'orange' },
  { module: 'Modul LJK', icon: ScanLine, accent: 'indigo' },
  { module: 'Keuangan', icon: Wallet, accent: 'teal' },
  { module: 'Ruang Wali Kelas', icon: School, accent: 'sky' },
];

function Highlight({ note }: { note: ReleaseNote }) {
  // The key test comes first so that a row without a key can't match a note without one, undefined
  // being equal to undefined. Row order beats the kind of match: a note with key 'wa' and module
  // 'E-Raport' stops at the E-Raport row by its module, before the 'wa' row is reached. Key 'ljk'
  // has no row, so such a note is found by its module.
  const look = HIGHLIGHTS.find(
    ({ key, module }) => (key && key === note.highlightKey) || module === note.module,
  );
  // A note that fits no row still gets a tile, with a star and the indigo accent.
  const IconPart = look?.icon ?? Star;
  return (
    <li data-accent={look?.accent ?? 'indigo'} className="min-w-0 rounded-card border border-line p-2.5">
      <span className="grid size-9 place-items-center rounded-control bg-accent-soft text-accent">
        <IconPart className="size-5" />
      </span>
      <p className="mt-2 line-clamp-2 font-semibold text-sm leading-tight">
        {note.shortTitle ?? note.module}
      </p>
      <p className="mt-0.5 line-clamp-2 text-muted text-xs">{note.shortDesc ?? note.title}</p>
    </li>
  );
}

/**
 * Serves both lists. Notes of the running version come with a position and get an icon and an
 * entrance animation; older notes come without one and show their version number instead.
 */
function Note({ note, position }: { note: ReleaseNote; position?: number }) {
  const { icon: IconPart, label, tone, tint } = getChangeTypeBadge(note.type);
  // Compared with undefined because the first current note has position 0, which a plain truth
  // test would take for an older note. The delay grows by 30 ms a note up to a cap: position 8
  // waits 240 ms, position 9 and later 250 ms.
  const isCurrent = position !== undefined;
  return (
    <li
      className={cx('flex gap-3 rounded-card border border-line p-3.5', isCurrent && 'animate-rise')}
      style={
        isCurrent
          ? ({
              animationDelay: `${Math.min(position * 30, 250)}ms`,
              animationFillMode: 'backwards',
            } as CSSProperties)
          : undefined
      }
    >
      {isCurrent && (
        <span className={cx('grid size-9 shrink-0 place-items-center rounded-control', tint)}>
          <IconPart className="size-5" />
        </span>
      )}
      <div className="min-w-0">
        <p className="flex flex-wrap gap-1.5">
          {!isCurrent && <Badge>v{note.version}</Badge>}
          <Badge>{getModuleLabel(note.module)}</Badge>
          <Badge tone={tone}>{label}</Badge>
        </p>
        <h3 className="mt-1.5 text-sm leading-snug">{note.title}</h3>
        <p className="mt-1 text-muted text-sm">{note.desc}</p>
      </div>
    </li>
  );
}

const heading = 'font-semibold text-muted text-xs uppercase tracking-wide';

function Notes() {
  const { current, previous, highlights, counts } = releaseNotes(CURRENT_VERSION);
  const [filter, setFilter] = useState<NoteType | 'all'>('all');
  const [isExpanded, setExpanded] = useState(false);
  // Types without a note in this version get no chip, so a chip never leads to an empty list.
  const types = TYPE_NAMES.filter(type => counts[type] > 0);
  // Notes of type 'security' are seen only under 'all', as no chip carries their type.
  const shown = filter === 'all' ? current : current.filter(note => note.type === filter);
  // The first chip counts every current note, so its number can exceed the sum of the others: two
  // features, two fixes and one security note give 5, 2 and 2.
  const filters = [
    {
      value: 'all' as const,
      label: 'Semua',
      count: current.length,
      chosen: 'bg-ink text-white',
      tint: 'bg-ink/7',
    },
    ...types.map(type => ({
      value: type,
      label: TYPES[type].filterLabel,
      count: counts[type],
      chosen: TYPES[type].chosen,
      tint: TYPES[type].tint,
    })),
  ];
  // Chips appear only from two types up, since with one there is nothing to choose. The text for
  // an empty list can therefore show only when the version has no notes. Older notes need the
  // version in their key because two releases may use the same title.
  return (
    <div className="space-y-4">
      {highlights.length > 0 && (
        <section>
          <h3 className={cx(heading, 'flex items-center gap-1.5')}>
            <Star className="size-4 text-attention" aria-hidden />
            Sorotan Utama v{CURRENT_VERSION}
          </h3>
          <ul
            className={cx(
              'mt-2 grid gap-2',
              highlights.length === 3 ? 'grid-cols-3' : 'grid-cols-2',
              highlights.length === 4 && 'sm:grid-cols-4',
            )}
          >
            {highlights.map(note => (
              <Highlight key={note.title} note={note} />
            ))}
          </ul>
        </section>
      )}
      {types.length >= 2 ? (
        <div className="flex flex-wrap gap-1.5">
          {filters.map(({ value, label, count, chosen, tint }) => (
            <button
              key={value}
              type="button"
              aria-pressed={value === filter}
              onClick={() => setFilter(value)}
              className={cx(
                'inline-flex min-h-control items-center gap-1.5 rounded-full px-3 font-medium text-sm',
                value === filter ? chosen : tint,
              )}
            >
              {label}
              <span className="rounded-full bg-white/25 px-1.5 text-xs tabular-nums">{count}</span>
            </button>
          ))}
        </div>
      ) : (
        <p className="flex items-center justify-between">
          <span className={heading}>Rincian Pembaruan</span>
          <Badge tone="attention">✨ {current.length} Fitur Baru</Badge>
        </p>
      )}
      {shown.length > 0 ? (
        <ul className="space-y-2">
          {shown.map((note, position) => (
            <Note key={note.title} note={note} position={position} />
          ))}
        </ul>
      ) : (
        <p className="py-6 text-center text-muted">Tidak ada pembaruan pada kategori ini.</p>
      )}
      {previous.length > 0 && (
        <section>
          <Button wide aria-expanded={isExpanded} onClick={() => setExpanded(!isExpanded)}>
            {isExpanded ? 'Sembunyikan' : 'Lihat'} Pembaruan Sebelumnya (v{previous[0]?.version})
            <ChevronDown
              className={cx('size-4 transition-transform', isExpanded && 'rotate-180')}
              aria-hidden
            />
          </Button>
          {isExpanded && (
            <ul className="mt-2 space-y-2">
              {previous.map(note => (
                <Note key={`${note.version} ${note.title}`} note={note} />
              ))}
            </ul>
          )}
        </section>
      )}
    </div>
  );
}

/**
 * The parent owns the open state. The footer button calls the same onClose that Panel receives, so
 * whatever the parent does on closing also happens when the reader confirms.
 */
export function ChangelogModal({ open, onClose }: { open: boolean; onClose: () => void }) {
  return (
    <Panel
      open={open}
      onClose={onClose}
      title="Apa yang Baru di TaviNelo?"
      note="Rangkuman pembaruan terbaru agar aktivitas sekolah semakin cepat dan lancar."
      footer={
        <Button variant="primary" size="lg" wide icon={CircleCheck} onClick={onClose}>
          Mengerti, Lanjutkan
        </Button>
      }
    >
      <p className="mb-4">
        <Badge tone="good">
          <span className="size-1.5 animate-pulse rounded-full bg-good" aria-hidden />
          Versi {CURRENT_VERSION} • Siap Digunakan
        </Badge>
      </p>
      <Notes />
    </Panel>
  );
}
