/*
 * Shows the form that adds lessons to the timetable or edits a stored one. A new draft from the
 * parent is copied into local state during render; the teacher, the subjects and classes on offer
 * and the class itself are then derived anew from that state on each render. Saving checks for
 * missing fields first and for clashes second, and only then builds one row per period and hands
 * the rows to the mutations. Success reports a text to the parent and closes the form, while a
 * failure keeps it open with the input intact and the reason below the fields.
 */
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { messageOf } from '@/core/lib/text';
import { ClassField } from '@/core/widgets/ClassField';
import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Notice } from '@/ui/Notice';
import { NumberField } from '@/ui/NumberField';
import { TextField } from '@/ui/TextField';
import { useLast } from '@/ui/useLast';
import { getDayProfile, HARI_LIST, slotTimes } from '../shared/periods';
import type { TimetableScope, TimetableSlot } from '../slots';
import { findSlotClashes } from './clashes';
import { addSlots, type NewSlot, updateSlot } from './mutations';
import type { Timetable } from './queries';
import {
  choicesFor,
  classOf,
  isOfEntry,
  missingIn,
  newDraft,
  newEntry,
  periodsOf,
  type SlotChoices,
  type SlotDraft,
  teachersFor,
  withTeacher,
} from './slotDraft';

interface SlotFormDialogProps {
  /** Where to begin: a stored slot, a cell, or null while the form is closed. */
  draft: SlotDraft | null;
  onClose: () => void;
  scope: TimetableScope;
  timetable: Timetable;
  onSaved: (text: string) => void;
}

/** Why there is nothing to choose, by the number of free classes. */
const LOCKED = [
  'Semua kelas guru ini sudah terisi pada jam tersebut.',
  'Satu-satunya kelas guru ini yang kosong pada jam tersebut.',
];

export function SlotFormDialog({ draft: start, onClose, scope, timetable, onSaved }: SlotFormDialogProps) {
  const { settings, gridClasses } = timetable;
  const [draft, setDraft] = useState<SlotDraft>(() => newDraft({}));
  // The draft last taken over from the parent, compared by identity, so that a new object refills
  // the form even if its contents are equal.
  const [opened, setOpened] = useState(start);
  // Made anew only when the form is filled. A second attempt after a failed save therefore passes
  // the same entry to addSlots.
  const [entry, setEntry] = useState(newEntry);
  // What this form has stored without hearing of it doesn't stand in its own way.
  const slots = timetable.slots.filter(({ id }) => !isOfEntry(id, entry));
  /** The lesson as the form was filled from it: only what differs from it is stored. */
  const [filledFrom, setFilledFrom] = useState<TimetableSlot>();
  // Turns true at the first attempt to save, so that an untouched form shows no errors.
  const [isChecked, setChecked] = useState(false);
  const [problem, setProblem] = useState('');
  /** What was on offer when the lesson was saved: its own class counts as taken from then on. */
  const [savedChoices, setSavedChoices] = useState<SlotChoices | null>(null);
  const periodField = useRef<HTMLInputElement>(null);
  // State is set during render here, so React renders again before anything of the old draft is
  // shown. Recording the new value first is what ends the repetition. On closing, only the null is
  // recorded: the fields keep their contents, and opening the same draft again still counts as a
  // change.
  if (start !== opened) {
    setOpened(start);
    if (start) {
      // A draft without an id finds nothing, and the undefined that results later sends the save
      // to addSlots instead of updateSlot.
      setFilledFrom(timetable.slots.find(({ id }) => id === start.id));
      setDraft(start);
      setEntry(newEntry);
      setChecked(false);
      setSavedChoices(null);
      setProblem('');
    }
  }
  // While the form is closed, start is null, so the title and the choices rest on this value
  // instead.
  const stored = useLast(start) ?? draft;
  const isNew = stored.id === undefined;
  const accounts = teachersFor(
    timetable.accounts,
    slots.find(({ id }) => id === draft.id),
  );
  const teacher = accounts.find(({ username }) => username === draft.username_guru);
  // During a save the frozen choices win. Otherwise they are worked out from the slots as they are
  // now, so a timetable that changes while the form is open changes what is on offer.
  const choices = savedChoices ?? choicesFor(draft, teacher, { slots, gridClasses }, stored);
  // The class that is checked and stored is this derived one, which need not equal draft.kelas.
  const kelas = classOf(draft, choices);
  // Depends on the chosen day, so a change of day can make a period invalid that was accepted
  // before.
  const lastPeriod = getDayProfile(draft.hari, settings).maxJam;
  const missing = isChecked ? missingIn(draft, kelas, lastPeriod) : {};
  // Spreads the draft of this render: of two calls in one handler the second would undo the first.
  // Fields that change together must go into a single call.
  const change = (next: Partial<SlotDraft>) => setDraft({ ...draft, ...next });

  async function saveSlot() {
    setChecked(true);
    const periods = periodsOf(draft);
    // Checks directly rather than through the missing object above, which is still empty on the
    // first attempt because isChecked takes effect only with the next render.
    if (!periods || Object.keys(missingIn(draft, kelas, lastPeriod)).length > 0) return;
    const { id, hari, username_guru } = draft;
    const name = teacher?.nama || username_guru;
    // The id keeps an edited lesson from clashing with itself. All periods are tested before
    // anything is stored, so one taken period refuses the whole range.
    const clashes = findSlotClashes(slots, { id, hari, kelas, username_guru, ...periods }, name);
    if (clashes.length > 0) {
      const refusal = {
        icon: 'warning',
        title: 'Jadwal Bentrok!',
        text: clashes.join('\n'),
        width: 448,
        confirmButtonText: 'Perbaiki',
      } as const;
      // Ends the save without waiting for the dialog. Once it is dismissed, the focus goes to the
      // period field.
      return void dialogService.fire(refusal).then(() => periodField.current?.focus());
    }
    // Trimmed only for the test: a blank room or a lone dash is replaced by the class name, and
    // any other text goes in as typed.
    const room = draft.ruang.trim();
    const rows: NewSlot[] = [];
    // Both ends count: from 3 to 5 gives three rows, for periods 3, 4 and 5, each with its own
    // start and end time.
    for (let jam_ke = periods.from; jam_ke <= periods.to; jam_ke++) {
      rows.push({
        hari,
        jam_ke,
        kelas,
        mapel: draft.mapel,
        ruang: room && room !== '-' ? draft.ruang : kelas,
        username_guru,
        nama_guru: teacher?.nama ?? '',
        ...slotTimes(jam_ke, hari, settings),
      });
    }
    // Must come before the await, as the timetable may already contain the new lesson while the
    // save is still running.
    setSavedChoices(choices);
    setProblem('');
    try {
      // An edit writes a single row. The field for the last period is shown for new lessons only.
      if (filledFrom) await updateSlot(scope, filledFrom, rows[0]!);
      else await addSlots(scope, entry, rows);
      onSaved(
        id === undefined
          ? `Berhasil menambahkan ${rows.length} jam pelajaran (JP)!`
          : 'Jadwal berhasil diperbarui!',
      );
      onClose();
    } catch (error) {
      console.error('Error saving jadwal:', error);
      // Back to live choices, so that the next attempt is judged by the timetable as it stands by
      // then.
      setSavedChoices(null);
      setProblem(`Gagal menyimpan jadwal: ${messageOf(error)}`);
    }
  }

  // Which classes are free depends on the period, so the class field stays locked until one is
  // entered.
  const noPeriod = draft.jam_ke === null;
  return (
    <FormPanel
      open={start !== null}
      onClose={onClose}
      title={isNew ? 'Tambah Jadwal Baru' : 'Edit Jadwal'}
      note={`Tahun Ajaran ${scope.tahun_ajaran}, Semester ${scope.semester}`}
      onSave={saveSlot}
      action="Simpan Jadwal"
    >
      <div className="grid grid-cols-2 gap-4">
        <Combobox
          className="col-span-2"
          required
          label="1. Pilih Guru Pengajar"
          placeholder="-- Silakan Pilih Guru Terlebih Dahulu --"
          options={accounts.map(({ username, nama }) => ({
            value: username,
            label: nama === username ? nama : `${nama ?? ''} (@${username})`,
          }))}
          value={draft.username_guru || null}
          onChange={username =>
            setDraft(
              withTeacher(
                draft,
                accounts.find(account => account.username === username),
                gridClasses,
              ),
            )
          }
          error={missing.username_guru}
        />
        {choices.subjects.length > 0 ? (
          <CustomDropdown
            className="max-sm:col-span-2"
            required
            label="Mata Pelajaran"
            placeholder="-- Pilih Mapel --"
            options={choices.subjects}
            value={draft.mapel || null}
            onChange={mapel => change({ mapel })}
            disabled={choices.subjects.length === 1}
            error={missing.mapel}
          />
        ) : (
          <TextField
            className="max-sm:col-span-2"
            required
            label="Mata Pelajaran"
            placeholder="Misal: Matematika Wajib"
            value={draft.mapel}
            onChange={mapel => change({ mapel })}
            error={missing.mapel}
          />
        )}
        {choices.classes ? (
          <ClassField
            className="max-sm:col-span-2"
            required
            label="Kelas"
            placeholder={noPeriod ? '-- Isi Jam Ke Dulu --' : '-- Pilih Kelas --'}
            classes={choices.classes}
            value={kelas || null}
            onChange={next => change({ kelas: next })}
            onClear={() => change({ kelas: '' })}
            disabled={noPeriod || choices.classes.length < 2}
            hint={noPeriod ? undefined : LOCKED[choices.classes.length]}
            // Asked to choose, one would try in vain.
            error={missing.kelas && !noPeriod && choices.classes.length === 0 ? LOCKED[0] : missing.kelas}
          />
        ) : (
          <TextField
            className="max-sm:col-span-2"
            required
            label="Kelas"
            placeholder="Ketik Kelas..."
            value={draft.kelas}
            onChange={next => change({ kelas: next.toUpperCase() })}
            disabled={noPeriod}
            hint={noPeriod ? 'Isi Jam Ke dulu.' : undefined}
            error={missing.kelas}
          />
        )}
        <CustomDropdown
          required
          label="Hari"
          placeholder="Pilih Hari"
          options={HARI_LIST}
          value={draft.hari as (typeof HARI_LIST)[number]}
          onChange={hari => change({ hari })}
          error={missing.hari}
        />
        <TextField
          label="Ruang (Opsional)"
          placeholder="Misal: R.12"
          value={draft.ruang}
          onChange={ruang => change({ ruang })}
        />
        <NumberField
          ref={periodField}
          required
          label="Jam Ke"
          min={1}
          value={draft.jam_ke}
          onChange={jam_ke => {
            // The last period follows only when it is empty or would lie before the first. With 3
            // to 5 entered, a first period of 6 makes it 6 to 6, while 4 leaves the 5 alone.
            // Emptying the field changes nothing else.
            const isBehind = jam_ke !== null && (draft.jam_akhir === null || draft.jam_akhir < jam_ke);
            change({ jam_ke, ...(isBehind && { jam_akhir: jam_ke }) });
          }}
          error={missing.jam_ke}
        />
        {isNew && (
          <NumberField
            required
            label="S/d Jam Ke"
            min={draft.jam_ke ?? 1}
            max={lastPeriod}
            value={draft.jam_akhir}
            onChange={jam_akhir => change({ jam_akhir })}
            error={missing.jam_akhir}
          />
        )}
      </div>
      {problem && (
        <Notice tone="trouble" className="mt-4">
          {problem}
        </Notice>
      )}
    </FormPanel>
  );
}
