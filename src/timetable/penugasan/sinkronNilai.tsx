/*
 * Takes a teacher through sending the verdicts of one homework to the grade book. The verdicts are
 * read first, then a dialog asks for the evaluation's name and the score for each verdict. After
 * that, verdicts and stored marks are read afresh, and marks from elsewhere lead to a question
 * that may go back to the first dialog. Only when nothing stands in the way are the rows saved,
 * and their origin is noted if they reached the server.
 */
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { todayWib } from '@/core/lib/dates';
import { readPeriodOfDay } from '@/core/lib/schoolPeriods';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { type GradeEntry, readScores, saveGradeRows } from '@/grades/shared/gradeRows';
import { CountField } from '@/ui/CountField';
import { showNumber } from '@/ui/numbers';
import { TextField } from '@/ui/TextField';
import type { HomeworkTask } from '../shared/homework';
import { noteSent } from './mutations';
import { type HomeworkSignOff, signOffsOf } from './queries';
import {
  DEFAULT_SCORES,
  gradeRows,
  otherMarks,
  proposedName,
  sentName,
  UNCHECKED,
  type Verdict,
  type VerdictScores,
} from './signOffs';
import type { OnStart } from './verifikasiActions';

const SCORES: [verdict: Verdict, label: string][] = [
  ['lengkap', 'Skor Lengkap'],
  ['revisi', 'Skor Revisi'],
  ['tidak_mengerjakan', 'Tdk Kerjakan'],
];

/**
 * Name and scores lie flat in one object, so the form itself can be handed to gradeRows as its
 * scores.
 */
interface SyncForm extends VerdictScores {
  jenis: string;
}

interface SyncFieldsProps {
  task: HomeworkTask;
  count: number;
  start: SyncForm;
  onChange: (form: SyncForm) => void;
}

/**
 * Keeps its own state so that the fields redraw while the dialog is open, and reports each change,
 * as the caller has no other way to see what was typed.
 */
function SyncFields({ task, count, start, onChange }: SyncFieldsProps) {
  const [form, setForm] = useState(start);
  const change = (part: Partial<SyncForm>) => {
    // The whole form is built once and given to both sides; reading the state after setForm would
    // still give the old values.
    const next = { ...form, ...part };
    setForm(next);
    onChange(next);
  };
  return (
    <div className="space-y-4 text-left">
      <p>
        Kirim skor otomatis untuk <b>{count} siswa terverifikasi</b> ke modul <b>Input Nilai & E-Raport</b> (
        {task.mapel} • {task.kelas_id}).
      </p>
      <TextField
        label="Nama Kolom / Jenis Nilai"
        preset
        value={form.jenis}
        onChange={jenis => change({ jenis })}
      />
      <div className="grid grid-cols-3 gap-2 max-sm:[&_label]:flex max-sm:[&_label]:min-h-[2lh] max-sm:[&_label]:items-end">
        {SCORES.map(([verdict, label]) => (
          <CountField
            key={verdict}
            label={label}
            min={0}
            max={100}
            value={form[verdict]}
            onChange={score => change({ [verdict]: score })}
          />
        ))}
      </div>
    </div>
  );
}

async function askForTarget(task: HomeworkTask, count: number, start: SyncForm): Promise<SyncForm | null> {
  // Starts as the proposal, so confirming without touching a field returns that.
  let form = start;
  const { isConfirmed } = await dialogService.fire({
    title: 'Sinkron ke Buku Nilai',
    width: 480,
    html: (
      <SyncFields
        task={task}
        count={count}
        start={form}
        onChange={next => {
          form = next;
        }}
      />
    ),
    confirmButtonText: 'Sinkron ke Buku Nilai',
    showCancelButton: true,
    cancelButtonText: 'Batal',
    preConfirm: () => {
      // Judges the latest form that the fields reported. A name of spaces alone is refused, as it
      // would be empty once trimmed below.
      if (form.jenis.trim()) return true;
      dialogService.showValidationMessage('Nama jenis nilai wajib diisi.');
      return false;
    },
  });
  return isConfirmed ? { ...form, jenis: form.jenis.trim() } : null;
}

type Choice = 'replace' | 'rename' | null;

/** Another piece of homework may have the same title, and an evaluation of that name may have been a test. */
async function askToReplace(jenis: string, others: ReturnType<typeof otherMarks>): Promise<Choice> {
  const { isConfirmed, isDenied } = await dialogService.fire({
    icon: 'question',
    title: 'Evaluasi Sudah Ada di Buku Nilai',
    html: (
      <>
        <p>
          Evaluasi "<b>{jenis}</b>" sudah berisi nilai yang bukan dari tugas ini. Nilai berikut akan diganti:
        </p>
        <ul className="mt-3 max-h-60 overflow-y-auto text-left">
          {others.map(({ nama, mark, skor }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two pupils may bear one name, and the list never changes
            <li key={at}>
              {nama}: {showNumber(mark)} ➔ {showNumber(skor ?? 0)}
            </li>
          ))}
        </ul>
      </>
    ),
    confirmButtonText: 'Timpa / Update Nilai',
    showDenyButton: true,
    denyButtonText: 'Ganti Nama Evaluasi',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  // The deny button is an answer of its own, the wish for another name. Cancelling gives null,
  // which ends the whole run.
  if (isDenied) return 'rename';
  return isConfirmed ? 'replace' : null;
}

/**
 * Carries what was found in the books into the grade book. The same name again replaces the scores that came from this
 * homework before; others only when the teacher says so.
 */
export async function handleSinkronNilai(task: HomeworkTask, user: SessionUser, onStart: OnStart) {
  // The books may have been looked through on another device since this page was opened.
  const readVerdicts = () => queryClient.fetchQuery({ ...signOffsOf(task), staleTime: 0 });
  const fail = (error: unknown) => {
    const text = messageOf(error) || 'Tidak dapat menyimpan nilai ke Buku Nilai.';
    void dialogService.fire('Gagal Sinkron', text, 'error');
  };
  let all: HomeworkSignOff[];
  try {
    // Read before any dialog opens, so a failed request shows its error instead of a form with a
    // wrong count.
    all = await readVerdicts();
  } catch (error) {
    return fail(error);
  }
  // This number is for the dialog's text. The rows are made from a later reading and may be more
  // or fewer.
  const count = all.filter(({ status_guru }) => status_guru !== UNCHECKED).length;
  if (count === 0) {
    await dialogService.fire(
      'Belum Ada Verifikasi',
      'Verifikasi minimal satu siswa (Lengkap / Revisi / Tidak Mengerjakan) sebelum menyinkronkan ke Buku Nilai.',
      'info',
    );
    return;
  }
  // The name used last time goes before the proposed one, so a second run lands in the same
  // evaluation even if the homework's title has changed.
  const first: SyncForm = { ...DEFAULT_SCORES, jenis: sentName(all) ?? proposedName(task) };
  let form = await askForTarget(task, count, first);
  if (!form) return;
  // Comes after the first dialog, so a teacher who backs out there has started nothing.
  onStart();
  try {
    // Books of June that are looked through in July still count for June.
    const period = await readPeriodOfDay(task.id_sekolah, todayWib(new Date(task.created_at)));
    let rows: GradeEntry[];
    let stored: Record<string, number>;
    // Each round reads verdicts and marks again, since both may change while a dialog is open and
    // a new name points to other marks. It ends when no other marks are in the way, when the
    // teacher agrees to replace them, or when a dialog is cancelled.
    for (;;) {
      const signOffs = await readVerdicts();
      rows = gradeRows(signOffs, { task, jenis: form.jenis, scores: form, teacher: user.nama, period });
      const students = rows.map(({ nis }) => nis ?? '');
      stored = await readScores({ ...task, ...period, jenis: form.jenis }, students);
      const others = otherMarks(rows, stored, signOffs);
      const choice: Choice = others.length > 0 ? await askToReplace(form.jenis, others) : 'replace';
      if (choice === 'replace') break;
      // A null choice passes straight through to the return below. For a rename, "UH 1" is
      // proposed as "UH 1 2", and whatever name is then given goes through the same check.
      form = choice && (await askForTarget(task, count, { ...form, jenis: `${form.jenis} 2` }));
      if (!form) return;
    }
    const { jenis } = form;
    // Passes on the marks that were read in the last round, each as a list: { 101: 75 } becomes {
    // 101: [75] }.
    const seen = Object.fromEntries(Object.entries(stored).map(([nis, mark]) => [nis, [mark]]));
    const outcome = await saveGradeRows(rows, { seen });
    // Rows that still wait in the queue aren't noted as sent. A failed note is merely logged by
    // noteSent and doesn't turn the saved marks into an error.
    if (outcome === 'saved') await noteSent(task, rows);
    void dialogService.fire({
      ...(outcome === 'saved'
        ? {
            icon: 'success',
            title: 'Tersinkron ke Buku Nilai!',
            text: `${rows.length} nilai tugas berhasil dikirim ke Input Nilai (${jenis}).`,
          }
        : {
            icon: 'info',
            title: 'Tersimpan Offline',
            text: 'Nilai masuk antrean dan dikirim saat koneksi kembali.',
          }),
      showConfirmButton: false,
      timer: 2400,
    });
  } catch (error) {
    // Catches failures of the period, the readings and the save alike. Nothing is rethrown, so the
    // caller's promise resolves in this case too.
    fail(error);
  }
}
