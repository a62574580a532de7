/*
 * Records what was found in a class for one slot: the teacher's status, a substitute and a task.
 * The form starts from the covering record of that lesson, if there is one, and keeps its own
 * state from then on. The typed substitute is matched with the staff names at each render, and the
 * result feeds the clash check, the pay warning and the saved value. Saving writes to all slots
 * that notedTogether gives for this one and answers with the dialog to show.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { personMeant } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { DaySlot } from '@/timetable/shared/daySlots';
import { cx } from '@/ui/cx';
import { NumberField } from '@/ui/NumberField';
import { StatusButtons, type StatusOption } from '@/ui/StatusButtons';
import { SuggestField } from '@/ui/SuggestField';
import { TextArea } from '@/ui/TextArea';
import { cekBentrokInval, isFilled, isLate, lateMinutes, notedTogether, teacherOf } from '../shared/dutyDay';
import type { PiketDayState } from '../shared/useDutyDay';
import { simpanKondisiKelas } from './mutations';
import { searchPegawaiInval, staffNames } from './queries';

const LATE = 'Terlambat';
/**
 * Each value is saved as the status just as it stands here, except the late one, which gets its
 * minutes added in save.
 */
const STATUSES: StatusOption<string>[] = [
  { value: 'Hadir', label: 'Hadir', tone: 'good' },
  { value: LATE, label: LATE, tone: 'attention' },
  { value: 'Kosong', label: 'Kosong', tone: 'trouble' },
  { value: 'Izin', label: 'Izin', tone: 'info' },
  { value: 'Sakit', label: 'Sakit', tone: 'care' },
];
/**
 * The row of buttons has six columns, one for each number; a seventh number would begin a second
 * row.
 */
const QUICK_MINUTES = [5, 10, 15, 20, 30, 45];
const USUAL_MINUTES = 15;

interface KondisiKelasModalProps {
  user: SessionUser;
  slot: DaySlot;
  day: PiketDayState;
  onClose: () => void;
}

/** What the duty teacher has found in a class: whether its teacher came, and who or what stands in. */
export function KondisiKelasModal({ user, slot, day, onClose }: KondisiKelasModalProps) {
  // Taken once, when the form opens, so a later change of day does not overwrite what is being
  // typed. The same snapshot goes to simpanKondisiKelas beside the new values, as the state that
  // the user saw. A lesson without a record starts as Kosong.
  const [shown] = useState(() => {
    const known = day.lessons.find(lesson => lesson.slot.id === slot.id)?.covering;
    return {
      status_guru: known?.status_guru ?? 'Kosong',
      guru_inval: known?.guru_inval ?? '',
      tugas_pengganti: known?.tugas_pengganti ?? '',
    };
  });
  // The saved text carries the minutes, as in "Terlambat (20 mnt)", while the buttons know the
  // bare word alone. Without this step no button would be marked for a late teacher.
  const [status, setStatus] = useState(isLate(shown.status_guru) ? LATE : shown.status_guru);
  // With no minutes on record 15 is filled in, so choosing Terlambat gives a form that can be
  // saved at once.
  const [minutes, setMinutes] = useState<number | null>(lateMinutes(shown.status_guru) ?? USUAL_MINUTES);
  // Holds the text as typed. The matched staff name replaces it when the field loses focus, not
  // between two keystrokes.
  const [substitute, setSubstitute] = useState(shown.guru_inval);
  const [task, setTask] = useState(shown.tugas_pengganti);

  const staff = useQuery(staffNames(user.id_sekolah)).data;
  // Payroll pays a substitute by the name in the staff records alone.
  const meant =
    staff &&
    personMeant(
      staff.flatMap(({ nama }) => nama ?? []),
      substitute,
    );
  // While the staff list is still loading, or when no person is matched, the typed text is used as
  // it is. A name that matches nobody can therefore still be saved.
  const guru_inval = meant ?? substitute;

  const isHere = status === 'Hadir';
  const isLateNow = status === LATE;
  // Hadir needs nothing more, Terlambat needs minutes above zero, and the other statuses need a
  // substitute or a task. Sakit with both fields empty keeps the form disabled; Sakit with a task
  // alone does not.
  const isComplete = isHere || (isLateNow ? Boolean(minutes && minutes > 0) : Boolean(substitute || task));
  // Checks the matched name, since that is the one to be saved. Hadir has no substitute, so there
  // is nothing to check.
  const clash = isHere ? '' : cekBentrokInval(day.lessons, slot, guru_inval);
  // Waits for the staff list, or each name would be reported as unpaid while it loads. Like the
  // clash, this only shows a message: isComplete looks at neither.
  const isUnpaid = staff && !meant && isFilled(substitute);

  // Hadir hides the substitute and task fields, so both are emptied here; otherwise their old text
  // would be saved unseen. A change between the other statuses keeps what was typed.
  function choose(next: string) {
    setStatus(next);
    if (next !== 'Hadir') return;
    setSubstitute('');
    setTask('');
  }

  // A false answer from simpanKondisiKelas is no failure here: the user is told that the report
  // waits in the queue to be synchronised. The minutes go into the status text, and since
  // isComplete asks for minutes above zero, the form is disabled before an empty number could get
  // there.
  async function save(): Promise<DialogOptions> {
    const slots = notedTogether(day.lessons, slot);
    const isSent = await simpanKondisiKelas(user, slots, shown, {
      status_guru: isLateNow ? `${LATE} (${minutes} mnt)` : status,
      guru_inval,
      tugas_pengganti: task,
    });
    const position = 'top';
    if (!isSent) {
      const text = 'Status piket/inval masuk antrean sinkronisasi.';
      return { icon: 'info', title: 'Tersimpan Offline', text, position, timer: 2000 };
    }
    // Counts on the opened slot standing first in the list. For periods 3, 4 and 5 opened at 3,
    // the message names 3 by itself and then "4, 5". With one slot nothing is left after the
    // slice, and the shorter message is used.
    const periods = slots
      .slice(1)
      .map(({ jam_ke }) => jam_ke)
      .join(', ');
    const text = periods
      ? `Status kelas Jam ke-${slot.jam_ke} & jam sambungannya (Jam ${periods}) berhasil diperbarui bersamaan.`
      : 'Status kelas berhasil diperbarui.';
    return { title: 'Sukses', text, position, timer: 1600 };
  }

  async function propose(text: string, signal: AbortSignal) {
    // Searches from three letters on, spaces at the ends not counted. The name already on record
    // brings no suggestions, so a form opened with a substitute does not offer that same person
    // again.
    if (text.trim().length < 3 || text === shown.guru_inval) return [];
    const found = await searchPegawaiInval(user.id_sekolah, text, signal);
    return found
      .filter(({ nama }) => nama !== text)
      .map(({ nama, jabatan_struktural }) => ({
        value: nama,
        label: nama,
        note: jabatan_struktural || 'Guru',
      }));
  }

  return (
    <FormPanel
      onClose={onClose}
      title="Kondisi Kelas"
      note="Laporan Guru Piket"
      onSave={save}
      reason={message => message || 'Terjadi kesalahan saat menyimpan'}
      action="Simpan Laporan"
      cancel={null}
      disabled={!isComplete}
    >
      <div className="flex items-center gap-3 rounded-card bg-sunken p-3">
        <span className="grid min-h-12 min-w-12 place-items-center rounded-control bg-accent px-2 font-semibold text-white">
          {slot.kelas}
        </span>
        <p className="min-w-0 text-sm">
          <b className="block truncate font-semibold text-base">{slot.mapel}</b>
          <span className="text-muted">
            Jam ke-{slot.jam_ke} • {teacherOf(slot)}
          </span>
        </p>
      </div>

      <h3 className="mt-4 mb-1.5 font-medium text-sm">Status Kehadiran Guru</h3>
      <StatusButtons
        label="Status Kehadiran Guru"
        options={STATUSES}
        value={status}
        onChange={choose}
        className="auto-cols-[minmax(max-content,1fr)]! *:min-h-12"
      />

      {/* As high for every status, so that the button below stays under the thumb. */}
      <div className="mt-4 min-h-80 space-y-4">
        {isLateNow && <Lateness minutes={minutes} onChange={setMinutes} />}
        {!isHere && (
          <>
            <div>
              <SuggestField
                label="Guru Pengganti / Inval (Opsional)"
                placeholder="Ketik nama guru..."
                value={substitute}
                onChange={setSubstitute}
                onBlur={() => setSubstitute(guru_inval)}
                find={propose}
              />
              {(clash || isUnpaid) && (
                <p role="status" className="mt-1.5 font-medium text-attention text-sm">
                  {clash || 'Nama ini tidak menunjuk satu pegawai, jadi tidak mendapat honor inval.'}
                </p>
              )}
            </div>
            <TextArea
              label={
                isLateNow
                  ? 'Catatan / Tugas Mandiri (Opsional)'
                  : 'Tugas Mandiri (Wajib jika tidak ada inval)'
              }
              placeholder={
                isLateNow
                  ? 'Cth: Siswa membaca materi bab 4 sambil menunggu guru...'
                  : 'Contoh: Mengerjakan LKS hal. 45 bagian A & B...'
              }
              rows={2}
              value={task}
              onChange={setTask}
            />
          </>
        )}
      </div>
    </FormPanel>
  );
}

/**
 * Asks for the minutes by a number field and by quick buttons. Both report through one onChange,
 * so typing 15 also marks the 15m button as pressed.
 */
function Lateness({
  minutes,
  onChange,
}: {
  minutes: number | null;
  /**
   * An emptied field passes null on as it is, and a number below zero becomes 0. The field shows
   * both null and 0 as empty, and isComplete accepts neither.
   */
  onChange: (minutes: number | null) => void;
}) {
  return (
    <div>
      <NumberField
        label={`Keterlambatan (Menit): ${minutes ?? 0} Menit`}
        placeholder="Berapa menit terlambat? (cth: 15)"
        whole="part"
        min={1}
        max={300}
        value={minutes || null}
        onChange={value => onChange(value && Math.max(0, value))}
      />
      <fieldset className="mt-2 grid grid-cols-6 gap-1.5">
        <legend className="mb-1.5 text-muted text-xs">Pilihan Cepat: Klik untuk isi instan</legend>
        {QUICK_MINUTES.map(count => (
          <button
            key={count}
            type="button"
            aria-pressed={count === minutes}
            onClick={() => onChange(count)}
            className={cx(
              'min-h-12 rounded-control border font-semibold text-sm tabular-nums',
              count === minutes
                ? 'border-attention bg-attention text-white'
                : 'border-line bg-card hover:border-edge',
            )}
          >
            {count}m
          </button>
        ))}
      </fieldset>
    </div>
  );
}
