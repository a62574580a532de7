/*
 * Renders a digest's narrative as a column of sections with headings, paragraphs, bullets and
 * numbered steps. `StoryView` cuts the text with `parseBriefingSections` and gives each piece to
 * `Section`, which picks an icon by the section's type. Bullets outside a schedule go on to
 * `Labelled`, where a list of names turns into chips. Everything shown comes from the props; no
 * state is kept here.
 */
import { CalendarDays, Clock, Lightbulb, Pin, ScanSearch, Text } from 'lucide-react';
import { useMemo } from 'react';
import { Badge } from '@/ui/Badge';
import type { Icon } from '@/ui/icon';
import type { RoleLens } from '../shared/neloRoleAccess';
import { formatTanggalPanjang } from '../shared/neloText';
import type { NeloDigest } from './digest';
import { type BriefingSection, namesIn, parseBriefingSections } from './parseBriefingSections';

interface StoryViewProps {
  digest: NeloDigest;
  lens: RoleLens;
}

/** The whole briefing, to be read. */
export function StoryView({ digest: { ringkasan_narasi, tanggal }, lens }: StoryViewProps) {
  // Parsing depends on the text alone, so a new lens with the same narrative reuses the sections.
  // Blank text gives an empty list, and the raw narrative is then shown as one paragraph.
  const sections = useMemo(() => parseBriefingSections(ringkasan_narasi), [ringkasan_narasi]);
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <h3 className="min-w-0 flex-1 font-semibold">Rangkuman Narasi: {lens.shortLabel || lens.label}</h3>
        <Badge>{formatTanggalPanjang(tanggal, { withDay: true, shortMonth: true })}</Badge>
      </div>
      {sections.length === 0 && <p className="mt-4 whitespace-pre-wrap text-sm">{ringkasan_narasi}</p>}
      {sections.map((section, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: sections have no name of their own, and come all at once
        <Section key={index} section={section} />
      ))}
    </>
  );
}

const ICONS: Record<BriefingSection['type'], [icon: Icon, color: string]> = {
  pin: [Pin, 'text-good'],
  schedule: [CalendarDays, 'text-info'],
  search: [ScanSearch, 'text-accent'],
  bulb: [Lightbulb, 'text-attention'],
  default: [Text, 'text-muted'],
};

/**
 * The parser has already sorted the lines into three lists, so paragraphs come first, then
 * bullets, then numbered lines, whatever their order in the text. Numbers are counted anew: a
 * section whose only numbered line is "2. Kedua" shows it as 1.
 */
function Section({ section: { type, title, paragraphs, bullets, numbered } }: { section: BriefingSection }) {
  // The capital in `IconPart` matters: JSX takes a lowercase tag for an HTML element.
  const [IconPart, color] = ICONS[type];
  return (
    <section className="mt-5 max-w-prose space-y-2 text-sm">
      {title && (
        <h4 className="flex items-center gap-2 font-semibold text-xs uppercase tracking-wide">
          <IconPart className={`size-4.5 shrink-0 ${color}`} />
          {title}
        </h4>
      )}
      {paragraphs.map(paragraph => (
        <p key={paragraph}>{paragraph}</p>
      ))}
      {bullets.length > 0 && (
        <ul className="space-y-1.5">
          {bullets.map(bullet => (
            <li key={bullet.label ?? bullet.text} className="flex gap-2.5">
              {type === 'schedule' ? (
                <>
                  <Clock className="mt-0.5 size-4 shrink-0 text-muted" />
                  <span className="min-w-0">{bullet.text}</span>
                </>
              ) : (
                <>
                  <span className="mt-2 size-1.5 shrink-0 rounded-full bg-edge" />
                  <Labelled {...bullet} />
                </>
              )}
            </li>
          ))}
        </ul>
      )}
      {numbered.length > 0 && (
        <ol className="space-y-1.5">
          {numbered.map((line, index) => (
            <li key={line} className="flex gap-2.5">
              <span className="grid size-5 shrink-0 place-items-center rounded-full bg-sunken font-medium text-xs tabular-nums">
                {index + 1}
              </span>
              <span className="min-w-0">{line}</span>
            </li>
          ))}
        </ol>
      )}
    </section>
  );
}

/**
 * Matches anywhere in a label, so "Presensi Siswa" counts through "siswa". Without the `g` flag,
 * `test` keeps no position between calls.
 */
const OF_PEOPLE = /siswa|atensi|alpa|absen|daftar|nama/i;

/** A bullet's text; a list of names becomes one chip a name. */
function Labelled({ label, text }: BriefingSection['bullets'][number]) {
  // Both checks must pass. "Siswa Alpa: Ani Putri, Budi" gives two chips; "Presensi Siswa: 30
  // Hadir" passes the label check, but `namesIn` returns null for a single part, so the text stays
  // plain. A bullet without a label stays plain too.
  const names = OF_PEOPLE.test(label ?? '') && namesIn(text);
  return (
    <span className="min-w-0">
      {label && <b className="font-semibold">{label}: </b>}
      {names ? (
        <span className="mt-1 flex flex-wrap gap-1.5">
          {names.map(name => (
            <Badge key={name} tone="trouble" className="whitespace-normal">
              {name}
            </Badge>
          ))}
        </span>
      ) : (
        text
      )}
    </span>
  );
}
