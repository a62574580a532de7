/*
 * Edits the period times of three day profiles, and the school's active days, as one draft that is
 * stored in a single save. Switching the day only changes which profile the fields show, so edits
 * to the other profiles stay in the draft. The break and special-length lists never save anything
 * themselves: they hand a whole new list or record up, and the dialog merges it into the current
 * profile. Saving passes both the settings as they were on opening and the edited ones, together
 * with the pending moves.
 */
import { Plus, Trash2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { FormPanel } from '@/core/app/FormPanel';
import { randomUuid } from '@/core/lib/uuid';
import { Button } from '@/ui/Button';
import { CountField } from '@/ui/CountField';
import { DateField } from '@/ui/DateField';
import { FormSection } from '@/ui/FormSection';
import { IconButton } from '@/ui/IconButton';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { ToggleChips } from '@/ui/ToggleChip';
import {
  type DayProfile,
  HARI_LIST,
  type PeriodBreak,
  type PeriodSettings,
  type ProfileName,
} from '../shared/periods';
import type { TimetableScope } from '../slots';
import type { Moves } from './clashes';
import { savePeriodSettings } from './mutations';

const PROFILES: { value: ProfileName; label: string }[] = [
  { value: 'default', label: 'Senin-Kamis' },
  { value: 'jumat', label: 'Jumat' },
  { value: 'sabtu', label: 'Sabtu' },
];
/**
 * Breaks and specials are capped only by hiding their add buttons; a stored list that is longer is
 * still shown in full.
 */
const MAX_BREAKS = 3;
const MAX_SPECIALS = 5;
/**
 * Bounds the number of periods in a day as well as the period numbers that a special length can
 * name.
 */
const MAX_PERIODS = 20;

interface PeriodSettingsDialogProps {
  open: boolean;
  onClose: () => void;
  scope: TimetableScope;
  settings: PeriodSettings;
  /** Lessons that lie elsewhere on the screen are stored there along with their times. */
  moves: Moves;
}

/** When the periods of a school day begin and end. */
export function PeriodSettingsDialog({ open, onClose, scope, settings, moves }: PeriodSettingsDialogProps) {
  // The settings as they stood when the dialog opened. It isn't touched by editing, so
  // savePeriodSettings gets the starting point beside the result.
  const [shown, setShown] = useState(settings);
  const [edited, setEdited] = useState(settings);
  const [name, setName] = useState<ProfileName>('default');
  const [wasOpen, setWasOpen] = useState(false);
  // Runs in the render where open flips, not in an effect, so the old draft isn't painted first.
  // Both copies restart from settings on opening; a settings prop that changes while the dialog is
  // open doesn't overwrite what was typed. The chosen day isn't reset and carries over to the next
  // opening.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) {
      setShown(settings);
      setEdited(settings);
    }
  }
  const profile = edited[name];
  // Merges into the draft of this render, so a second call in the same event would discard the
  // first; pass all changed fields together. With name 'jumat', change({ maxJam: 6 }) replaces
  // that one number and leaves the other profiles and hariAktif alone.
  const change = (next: Partial<DayProfile>) => setEdited({ ...edited, [name]: { ...profile, ...next } });

  // Catches nothing, so a failed save rejects into FormPanel; the success message is returned only
  // after the save has finished.
  async function save() {
    await savePeriodSettings(scope, shown, edited, moves);
    return {
      toast: false,
      title: 'Berhasil!',
      text: 'Pengaturan Jadwal berhasil disimpan.',
      showConfirmButton: false,
      timer: 2000,
    };
  }

  return (
    <FormPanel
      open={open}
      onClose={onClose}
      title="Pengaturan Jadwal"
      note={`Tahun Ajaran ${scope.tahun_ajaran}, Semester ${scope.semester}`}
      onSave={save}
      failure="Gagal Menyimpan"
      action="Simpan Pengaturan"
    >
      <SegmentedControl
        label="Hari yang diatur"
        options={PROFILES}
        value={name}
        onChange={setName}
        wide
        className="mb-5"
      />
      {/* Another day's numbers must not stay in fields that keep what was typed. */}
      <div key={name} className="space-y-6">
        <div className="grid gap-4 sm:grid-cols-3">
          <CountField
            min={1}
            className="sm:col-span-3"
            label="Jumlah Jam Pelajaran per Hari"
            hint="Menentukan berapa banyak baris jam yang secara default ditampilkan di Matriks."
            max={MAX_PERIODS}
            value={profile.maxJam}
            onChange={maxJam => change({ maxJam })}
            end={<span className="pr-2">Jam / Baris</span>}
          />
          <DateField
            kind="time"
            label="Jam Mulai"
            value={profile.jamMulai}
            onChange={jamMulai => change({ jamMulai })}
          />
          <CountField
            min={1}
            className="sm:col-span-2"
            label="Durasi (Menit)"
            value={profile.durasiJam}
            onChange={durasiJam => change({ durasiJam })}
          />
        </div>
        <Breaks breaks={profile.istirahat} onChange={istirahat => change({ istirahat })} />
        <Specials lengths={profile.durasiKhusus ?? {}} onChange={durasiKhusus => change({ durasiKhusus })} />
      </div>
      <div className="mt-6 border-line border-t pt-5">
        <ToggleChips
          label="Hari Aktif Sekolah"
          options={HARI_LIST}
          value={edited.hariAktif as (typeof HARI_LIST)[number][]}
          onChange={hariAktif => setEdited({ ...edited, hariAktif })}
        />
        <p className="mt-2 text-muted text-sm">
          Pilih hari apa saja yang ingin ditampilkan dalam jadwal (termasuk kolom yang masih kosong).
        </p>
      </div>
    </FormPanel>
  );
}

interface RuleLineProps {
  label: string;
  /**
   * Used only in the accessible names, to tell the lines' minute fields and remove buttons apart;
   * the visible number comes from field.
   */
  period: number;
  /** The period's field. */
  field: ReactNode;
  minutes: number;
  onMinutes: (minutes: number) => void;
  onRemove: () => void;
}

/** Reads as a sentence: after period 4, 30 minutes. */
function RuleLine({ label, period, field, minutes, onMinutes, onRemove }: RuleLineProps) {
  return (
    <li className="flex items-center gap-2 text-sm">
      <span className="shrink-0">{label}</span>
      <span className="w-14 shrink-0">{field}</span>
      <span className="ml-auto shrink-0 max-sm:hidden sm:ml-2">Durasi:</span>
      <CountField
        min={1}
        aria-label={`Durasi, ${label}${period}`}
        value={minutes}
        onChange={onMinutes}
        className="w-16 shrink-0 max-sm:ml-auto"
      />
      <span className="shrink-0">mnt</span>
      <IconButton
        icon={Trash2}
        label={`Hapus: ${label}${period}`}
        variant="danger"
        onClick={onRemove}
        className="sm:ml-auto"
      />
    </li>
  );
}

interface BreaksProps {
  breaks: PeriodBreak[];
  onChange: (breaks: PeriodBreak[]) => void;
}

/**
 * Keeps no state of its own: each edit builds a new array from the breaks prop and sends it up.
 */
function Breaks({ breaks, onChange }: BreaksProps) {
  // Replaces the break at one index and copies the rest by reference. Its id survives the edit, so
  // the line keeps its React key, and its field keeps the focus, while the numbers change.
  const edit = (at: number, next: Partial<PeriodBreak>) =>
    onChange(breaks.map((pause, i) => (i === at ? { ...pause, ...next } : pause)));
  return (
    <FormSection
      title="Jam Istirahat"
      columns={1}
      note="Tentukan pada Jam Ke-berapa terjadi istirahat beserta durasinya."
    >
      <ul className="space-y-2">
        {breaks.map((pause, at) => (
          <RuleLine
            key={pause.id}
            label="Setelah Jam Ke-"
            period={pause.sesudahJamKe}
            field={
              <CountField
                min={1}
                aria-label="Setelah Jam Ke-"
                value={pause.sesudahJamKe}
                onChange={sesudahJamKe => edit(at, { sesudahJamKe })}
              />
            }
            minutes={pause.durasi}
            onMinutes={durasi => edit(at, { durasi })}
            onRemove={() => onChange(breaks.filter(other => other !== pause))}
          />
        ))}
      </ul>
      {breaks.length < MAX_BREAKS && (
        <Button
          size="sm"
          icon={Plus}
          className="justify-self-start"
          onClick={() => onChange([...breaks, { id: `ist-${Date.now()}`, sesudahJamKe: 1, durasi: 15 }])}
        >
          Tambah Jam Istirahat
        </Button>
      )}
    </FormSection>
  );
}

interface SpecialsProps {
  /**
   * Minutes by period number, so it can hold one length per period; the keys are strings and are
   * turned back into numbers for the lines.
   */
  lengths: Record<string, number>;
  onChange: (lengths: Record<string, number>) => void;
}

/**
 * Works on its own list of lines, because the record can't hold two lines that name the same
 * period for a moment during typing. The lengths prop is read only on mount; the key on the
 * enclosing day block remounts this when another day is chosen.
 */
function Specials({ lengths, onChange }: SpecialsProps) {
  // Lines keep their places while their periods are typed.
  const [lines, setLines] = useState(() =>
    Object.entries(lengths).map(([period, minutes]) => ({ id: period, period: Number(period), minutes })),
  );
  /** Where two name the same period, the one that was edited counts. */
  const put = (next: typeof lines, edited: typeof lines = []) => {
    setLines(next);
    onChange(Object.fromEntries([...next, ...edited].map(({ period, minutes }) => [period, minutes])));
  };
  // The lowest period without a line: with 1, 2 and 4 taken, it is 3. Counting starts at 1, so a
  // found period is truthy and the add button can test it directly. Lines are sorted only when one
  // is added, not while a period is typed.
  const free = Array.from({ length: MAX_PERIODS }, (_, at) => at + 1).find(
    period => !lines.some(line => line.period === period),
  );
  return (
    <FormSection
      title="Pengecualian Durasi Jam (Opsional)"
      columns={1}
      note="Tentukan durasi berbeda untuk jam tertentu (misal: Jam ke-1 hanya 30 menit)."
    >
      <ul className="space-y-2">
        {lines.map(line => {
          // The id stays while the period changes, so the line isn't remounted under the cursor.
          // Added lines get a random id because a stored line keeps its first period as id even
          // after it has moved to another one.
          const { id, period, minutes } = line;
          // Leaves a line with the same period in the list until blur. With 1→30 and 5→40,
          // retyping 5 as 12 passes through 1: the record is { 1: 40 } for that moment, then { 1:
          // 30, 12: 40 }, so the older line's length comes back.
          const edit = (part: Partial<typeof line>) => {
            const edited = { ...line, ...part };
            put(
              lines.map(other => (other === line ? edited : other)),
              [edited],
            );
          };
          return (
            <RuleLine
              key={id}
              label="Jam Ke-"
              period={period}
              field={
                <CountField
                  aria-label="Jam Ke-"
                  min={1}
                  max={MAX_PERIODS}
                  empty={period}
                  value={period}
                  onChange={next => edit({ period: next })}
                  // Once it is typed out, it takes the place of an older line for the same period.
                  onBlur={() => put(lines.filter(other => other === line || other.period !== period))}
                />
              }
              minutes={minutes}
              onMinutes={next => edit({ minutes: next })}
              onRemove={() => put(lines.filter(other => other !== line))}
            />
          );
        })}
      </ul>
      {lines.length < MAX_SPECIALS && free && (
        <Button
          size="sm"
          icon={Plus}
          className="justify-self-start"
          onClick={() =>
            put(
              [...lines, { id: randomUuid(), period: free, minutes: 30 }].sort((a, b) => a.period - b.period),
            )
          }
        >
          Tambah Durasi Khusus
        </Button>
      )}
    </FormSection>
  );
}
