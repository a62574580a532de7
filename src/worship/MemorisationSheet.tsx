/*
 * Opens a sheet for one student in which a recitation is graded and saved. The form itself belongs
 * to the parent and comes in through `form` and `onForm`; what lives here is only how the proposal
 * stands. On opening, the student's last recitation is fetched and, as long as nobody has typed,
 * carried on into the form; after typing it is merely offered. Saving checks the form, stores the
 * row, notes the activity, empties the form and returns the message to be shown.
 */
import { useQuery } from '@tanstack/react-query';
import { X } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { useNewEntry } from '@/core/backend/writes';
import { spokenDay } from '@/core/lib/dates';
import { playSuccessChime } from '@/core/scanner/signals';
import type { SessionUser } from '@/core/session/sessionRecord';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { IconButton } from '@/ui/IconButton';
import { NumberField } from '@/ui/NumberField';
import { SkeletonCard } from '@/ui/Skeleton';
import { StatusButtons } from '@/ui/StatusButtons';
import { TextArea } from '@/ui/TextArea';
import { TextField } from '@/ui/TextField';
import { useLast } from '@/ui/useLast';
import { addRecentActivity } from './deviceLists';
import { HistoryButton } from './HistoryButton';
import {
  continued,
  EMPTY_FORM,
  formProblem,
  gradeTone,
  type MemorisationForm,
  memorisationRow,
} from './memorisation';
import { saveMemorisation } from './mutations';
import type { PrayerSession, WorshipStudent } from './prayers';
import { loadLastMemorisation } from './queries';
import { hasVerses, MEMORISATION_GRADES, MEMORISATION_KINDS, SURAH_NAMES } from './shared/words';

/**
 * The buttons are narrow, so a trailing ' Lancar' is cut from the label; the grade 'Lancar' itself
 * has no leading space and stays whole. `value` and `name` keep the full grade, which is what the
 * form holds.
 */
const GRADES = MEMORISATION_GRADES.map(grade => ({
  value: grade,
  label: grade.replace(' Lancar', ''),
  name: grade,
  tone: gradeTone(grade),
}));

/**
 * Every change hands over a complete new form, not a part of one, so whoever calls `onForm` must
 * spread the fields that should remain.
 */
interface FormState {
  form: MemorisationForm;
  onForm: (form: MemorisationForm) => void;
}

interface MemorisationSheetProps extends FormState {
  user: SessionUser;
  session: PrayerSession;
  student: WorshipStudent | null;
  onClose: () => void;
}

/** What a child recites, while the teacher's eyes are on the child: usually two taps. */
export function MemorisationSheet({ user, session, student, form, onForm, onClose }: MemorisationSheetProps) {
  // Heading and history button are drawn from `shown`, while the fields and the saving go by
  // `student`, which turns null on closing.
  const shown = useLast(student);
  const entryFor = useNewEntry();

  // Returns the message for a saved entry, or undefined when nothing was saved. If storing throws,
  // the lines after it don't run: no activity is noted and the form keeps what was entered.
  async function saveMemorisationEntry(): Promise<DialogOptions | undefined> {
    if (!student) return;
    // `formProblem` gives the text of the first obstacle or nothing. With a problem the form stays
    // untouched, so it can be corrected and sent again.
    const problem = formProblem(form);
    if (problem) {
      void dialogService.fire('Peringatan', problem, 'warning');
      return;
    }
    // True means the entry was taken on but still waits to be sent. It counts as done all the
    // same: activity and emptied form follow in both cases, and only the message and the chime
    // differ.
    const isWaiting = await saveMemorisation(memorisationRow(user, student, form, entryFor(student.nis)));
    const what = hasVerses(form.kind) ? 'Setor Hafalan' : "Setor Do'a";
    addRecentActivity(student, `${what} (${form.grade})`, session);
    // Comes after the activity line in reading order, yet `form` in this call still holds the old
    // grade; the empty form arrives with the next render.
    onForm(EMPTY_FORM);
    if (isWaiting)
      return { icon: 'info', title: 'Tersimpan Offline', text: 'Data setoran menunggu sinkronisasi' };
    playSuccessChime();
    return { title: 'Alhamdulillah', text: 'Setoran berhasil disimpan' };
  }

  // `Recitation` is keyed by `nis`, so another student starts with fresh flags for typed, taken
  // and dropped. Without the key they would carry over from the child before.
  return (
    <FormPanel
      open={student !== null}
      onClose={onClose}
      title={shown?.nama}
      note={shown && `${shown.kelas || '-'} • ${shown.nis}`}
      tools={shown && <HistoryButton idSekolah={user.id_sekolah} student={shown} startsWith="setoran" />}
      onSave={saveMemorisationEntry}
      action="Simpan Setoran"
      cancel={null}
    >
      {student && <Recitation key={student.nis} user={user} student={student} form={form} onForm={onForm} />}
    </FormPanel>
  );
}

interface RecitationProps extends FormState {
  user: SessionUser;
  student: WorshipStudent;
}

/**
 * Two ways lead to `onForm`. Changes from the fields also set `isTyped`; those from the proposal
 * don't, so a form that was filled by the proposal still counts as untouched and may follow a
 * newer last recitation.
 */
function Recitation({ form, onForm, ...whose }: RecitationProps) {
  const [isTyped, setTyped] = useState(false);
  return (
    <div className="space-y-4">
      <Proposal {...whose} form={form} onForm={onForm} isTyped={isTyped} />
      <FormFields
        form={form}
        onForm={changed => {
          setTyped(true);
          onForm(changed);
        }}
      />
    </div>
  );
}

interface ProposalProps extends RecitationProps {
  /** What the teacher has entered for this student stays; the proposal is there to be taken. */
  isTyped: boolean;
}

/** Goes on where the student stopped. */
function Proposal({ user, student, form, onForm, isTyped }: ProposalProps) {
  // `last` has three states: undefined while there is no answer, null when the student has no
  // recitation, otherwise the latest one.
  const { data: last, isLoading } = useQuery(loadLastMemorisation(user.id_sekolah, student.nis));
  const [isTaken, setTaken] = useState(false);
  const [isDropped, setDropped] = useState(false);
  // Used by the effect and by the 'Lanjutkan' button. It marks the proposal as taken, which turns
  // that button into the cross that drops it.
  const goOn = (found: NonNullable<typeof last>) => {
    setTaken(true);
    onForm(continued(form, found));
  };
  // An effect event, so it reads the current form and flags without the effect depending on them;
  // as dependencies they would run it at every keystroke. The order decides: a dropped proposal
  // stays dropped, typed entries are left alone and the offer returns as a button, and only an
  // untouched form is filled.
  const propose = useEffectEvent((found: NonNullable<typeof last> | null) => {
    if (isDropped) return;
    if (isTyped) setTaken(false);
    else if (found) goOn(found);
    // The only recitation was deleted while the form went on from it.
    else if (isTaken) onForm(EMPTY_FORM);
  });
  useEffect(() => {
    // Undefined is no answer and must not be taken for null, which would empty a form that went on
    // from an earlier recitation.
    if (last !== undefined) propose(last);
  }, [last]);

  if (isLoading) return <SkeletonCard className="h-22" />;
  if (!last || isDropped) return null;
  // The next verse is one past the last: after verse 7 it reads 8, and without a stored end it
  // reads 1.
  return (
    <div className="flex items-start gap-2 rounded-card bg-accent-soft py-3 pr-1.5 pl-4">
      <div className="min-w-0 flex-1">
        <p className="text-accent-strong text-sm">📖 Melanjutkan Hafalan</p>
        <p className="font-semibold text-base">
          {last.surah} — mulai dari Ayat {(last.ayat_akhir ?? 0) + 1}
        </p>
        <p className="text-muted text-sm">
          Terakhir setor: Ayat {last.ayat_mulai}–{last.ayat_akhir} · {spokenDay(last.tanggal)}{' '}
          <Badge tone={last.nilai === 'Lancar' ? 'good' : 'attention'}>{last.nilai}</Badge>
        </p>
      </div>
      {isTaken ? (
        <IconButton
          icon={X}
          label="Mulai dari awal"
          onClick={() => {
            // Holds until this component is mounted anew: the box is gone and later answers are
            // ignored. The form is emptied whole, including anything typed since the proposal was
            // taken.
            setDropped(true);
            onForm(EMPTY_FORM);
          }}
        />
      ) : (
        <Button size="sm" className="mr-2" onClick={() => goOn(last)}>
          Lanjutkan
        </Button>
      )}
    </div>
  );
}

function FormFields({ form, onForm }: FormState) {
  // Spreads over the `form` of the current render. Two calls in the same event would both start
  // from that form and the second would undo the first, so fields that change together belong in
  // one call.
  const change = (part: Partial<MemorisationForm>) => onForm({ ...form, ...part });
  return (
    <>
      <div className="grid gap-4 sm:grid-cols-2">
        <CustomDropdown
          label="Jenis Setoran"
          placeholder="Pilih Jenis"
          options={MEMORISATION_KINDS}
          value={form.kind}
          onChange={kind => change({ kind })}
        />
        {hasVerses(form.kind) ? (
          <Combobox
            label="Surah / Materi"
            placeholder="Pilih Surah"
            options={SURAH_NAMES}
            value={form.surah}
            onChange={surah => change({ surah: surah ?? '' })}
          />
        ) : (
          <TextField
            label="Surah / Materi"
            placeholder="Ketik nama do'a/materi..."
            maxLength={200}
            value={form.surah}
            onChange={surah => change({ surah })}
          />
        )}
      </div>
      {hasVerses(form.kind) && (
        <div className="grid grid-cols-2 gap-4">
          <NumberField
            label="Dari Ayat"
            min={1}
            value={form.fromVerse}
            onChange={fromVerse => change({ fromVerse })}
          />
          <NumberField
            label="Sampai Ayat"
            min={1}
            value={form.toVerse}
            onChange={toVerse => change({ toVerse })}
          />
        </div>
      )}
      <div>
        <p className="mb-1.5 font-medium text-sm">Kualitas Hafalan</p>
        <StatusButtons
          label="Kualitas Hafalan"
          options={GRADES}
          value={form.grade}
          onChange={grade => change({ grade })}
          className="[&_button]:min-h-14 [&_button]:text-sm"
        />
      </div>
      <TextArea
        label="Catatan Tambahan (Opsional)"
        placeholder="Contoh: Perhatikan hukum mad dan tajwid..."
        maxLength={1000}
        value={form.note}
        onChange={note => change({ note })}
      />
    </>
  );
}
