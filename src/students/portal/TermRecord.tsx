/*
 * Draws one student's term: day counts, average, mark trend, marks, attendance and notes, all from
 * the `record` its caller passes in. Edits and deletions from a row go through askAndDo to
 * ./mutations, together with the value the row showed; nothing here alters `record`, so new values
 * arrive with the next props. `guarded` stands in front of the add, edit and delete actions, while
 * reading a note and opening the archive stay free. One `form` state decides which entry form is
 * open, and a purged term takes a shorter branch with just the notice and the notes.
 */
import { Plus, Trash2 } from 'lucide-react';
import { lazy, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { ATTENDANCE_STATUSES } from '@/core/lib/attendance';
import { spokenDay } from '@/core/lib/dates';
import type { AcademicPeriod } from '@/core/lib/period';
import type { SessionUser } from '@/core/session/sessionRecord';
import { PeriodPurgedNotice } from '@/core/widgets/PeriodPurgedNotice';
import { kkmForClass } from '@/grades/shared/kkm';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChartFrame } from '@/ui/ChartFrame';
import { cx } from '@/ui/cx';
import { Figures } from '@/ui/Figures';
import { showDecimals } from '@/ui/numbers';
import { RowActions } from '@/ui/RowActions';
import { askAndDo } from '../askAndDo';
import { Book, Line } from './Book';
import { GradeForm } from './GradeForm';
import { changeAttendance, changeScore, deleteAttendance, deleteGrade, deleteNote } from './mutations';
import { NoteForm } from './NoteForm';
import type { OpenStudent } from './queries';
import {
  type Attendance,
  averageOf,
  countDays,
  type Grade,
  noteTone,
  presentDays,
  type StudentDetailData,
  type StudentNote,
  scoreProblem,
  trendOf,
} from './record';

/**
 * Loaded when the chart is first rendered, so a purged term never asks for it. React needs a
 * Suspense boundary somewhere above it, and the module must keep its default export.
 */
const GradeTrend = lazy(() => import('./GradeTrend'));

interface TermRecordProps {
  user: SessionUser;
  student: OpenStudent;
  period: AcademicPeriod;
  record: StudentDetailData;
  /** What the viewer teaches. */
  subjects: readonly string[];
  /** A principal watches. */
  isReadOnly: boolean;
  /** Marks and attendance went into the archive; notes stay. */
  isPurged: boolean;
  onArchive: () => void;
}

/**
 * Each status is both the option's value and its label, as in { Hadir: 'Hadir' }, so what the
 * dialog returns can be stored as it is. Giving the options nicer labels must leave the keys
 * alone.
 */
const ATTENDANCE_CHOICES = Object.fromEntries(ATTENDANCE_STATUSES.map(status => [status, status]));

/**
 * One confirmation for marks, attendance and notes. `work` is handed over as a function, not as a
 * running promise, so that building the question doesn't already send the deletion.
 */
const askToDelete = (title: string, work: () => Promise<void>) =>
  askAndDo(
    {
      title,
      text: 'Data akan dihapus permanen!',
      icon: 'warning',
      danger: true,
      restsOn: [],
      confirmButtonText: 'Ya, Hapus',
    },
    work,
    { title: 'Dihapus' },
  );

/**
 * Shows the whole text, which the row cuts after three lines. The body is JSX rather than an HTML
 * string, so React escapes what teachers typed, and whitespace-pre-line keeps their line breaks.
 * Called without `guarded`, because reading is open to a read-only viewer as well.
 */
function showNoteDetail(note: StudentNote): void {
  const { jenis, tanggal, pelapor, catatan } = note;
  void dialogService.fire({
    title: jenis ?? 'Catatan',
    html: (
      <div className="text-left">
        <Badge tone={noteTone(note)}>{tanggal ? spokenDay(tanggal) : 'Tanpa tanggal'}</Badge>
        <p className="mt-2 font-medium text-ink">Pelapor / Guru</p>
        <p>{pelapor || 'Guru'}</p>
        <p className="mt-2 font-medium text-ink">Deskripsi / Kronologi</p>
        <p className="whitespace-pre-line break-words">{catatan}</p>
      </div>
    ),
    width: 480,
    confirmButtonText: 'Tutup',
  });
}

export function TermRecord(props: TermRecordProps) {
  const { user, student, period, record, subjects, isReadOnly, isPurged, onArchive } = props;
  const { nilai, absensi, catatan } = record;
  const idSekolah = user.id_sekolah;
  // One state for both forms, so that they can't be open together; null closes either. The hook
  // has to stay above the early return for a purged term, since React expects the same hooks on
  // each render.
  const [form, setForm] = useState<'grade' | 'note' | null>(null);
  // Null when nothing is graded yet, which is shown as a dash and not as 0. Ungraded rows don't
  // count: 80, null and 75 give 77.5.
  const average = averageOf(nilai);

  /** The buttons stay in sight for a principal, and say why they do nothing. */
  const guarded = (work: () => unknown) => () =>
    isReadOnly
      ? void dialogService.fire('Akses Terbatas', 'Fitur ini tidak tersedia dalam mode Pemantau.', 'info')
      : void work();

  // The row's own `skor` travels to changeScore beside the new value: it is the condition under
  // which the update may happen. Sending the typed value in its place would break the check for a
  // colleague's change.
  const editGrade = ({ id, jenis, mapel, skor }: Grade) =>
    askAndDo(
      {
        title: 'Ubah Nilai',
        icon: undefined,
        text: `Tugas: ${jenis ?? '-'} (${mapel ?? '-'})`,
        input: 'number',
        inputLabel: 'Skor',
        inputValue: skor === null ? '' : String(skor),
        // Emptiness is tested on the text, because Number('') is 0 and would pass as a mark. '0'
        // is a non-empty text and is accepted, '101' gets the range message, and '79.6' passes
        // here and is stored as 79.
        inputValidator: value => (value ? scoreProblem(Number(value)) : 'Isi nilainya terlebih dahulu'),
        confirmButtonText: 'Simpan',
      },
      value => changeScore(idSekolah, { id, skor }, Number(value)),
      { title: 'Tersimpan', text: 'Nilai berhasil diubah' },
    );

  // Works like editGrade, with the shown status as the condition for the update. A row without a
  // status passes undefined, so no choice is given as the current one.
  const editAttendance = ({ id, tanggal, status }: Attendance) =>
    askAndDo(
      {
        title: 'Ubah Kehadiran',
        icon: undefined,
        text: `Tanggal: ${spokenDay(tanggal)}`,
        input: 'select',
        inputLabel: 'Status kehadiran',
        inputOptions: ATTENDANCE_CHOICES,
        inputValue: status ?? undefined,
        confirmButtonText: 'Simpan',
      },
      value => changeAttendance(idSekolah, { id, status }, value),
      { title: 'Tersimpan' },
    );

  // The mark is truncated before it is compared, as in averageOf and trendOf: 74.9 appears as 74
  // and misses a pass mark of 75. Null is kept apart from 0, since an ungraded row gets a muted
  // dash and a zero counts as below the pass mark.
  const gradeRow = (grade: Grade) => {
    const score = grade.skor === null ? null : Math.trunc(grade.skor);
    return (
      <Line
        title={`${grade.mapel ?? '-'} - ${grade.jenis ?? '-'}`}
        note={spokenDay(grade.tanggal)}
        side={
          <span
            className={cx(
              'w-10 text-right font-semibold text-lg tabular-nums',
              score === null
                ? 'text-muted'
                : score >= kkmForClass(student.kelas, user.kkm_map, grade.mapel)
                  ? 'text-good'
                  : 'text-attention',
            )}
          >
            {score ?? '–'}
          </span>
        }
        onEdit={guarded(() => editGrade(grade))}
        onDelete={guarded(() => askToDelete('Hapus Nilai?', () => deleteGrade(idSekolah, grade)))}
      />
    );
  };

  // A row is one lesson, so a day can fill several lines here and still count once in the figures
  // above.
  const attendanceRow = (row: Attendance) => {
    // Just the two ways of being there have a tone of their own. Whatever isn't listed, a missing
    // status included, falls to 'trouble', so a new harmless status needs an entry.
    const tones: Record<string, Tone> = { Hadir: 'good', Terlambat: 'attention' };
    return (
      <Line
        title={spokenDay(row.tanggal)}
        note={`${row.jam || '07:00'} · ${row.mapel || '-'}`}
        side={
          <span className="w-24 text-right">
            <Badge tone={tones[row.status ?? ''] ?? 'trouble'}>{row.status?.toUpperCase() || '-'}</Badge>
          </span>
        }
        onEdit={guarded(() => editAttendance(row))}
        onDelete={guarded(() => askToDelete('Hapus Absen?', () => deleteAttendance(idSekolah, row)))}
      />
    );
  };

  // The button's ::after is stretched over the whole row, whose `relative` bounds it, so a click
  // anywhere opens the note. RowActions is raised with z-1, or that layer would swallow clicks on
  // the delete action. Without `isWhole` the text is clamped to three lines.
  const noteRow = (note: StudentNote, isWhole = false) => (
    <div className="relative flex items-start gap-2 px-4 py-3 lg:px-5">
      <div className="min-w-0 flex-1">
        <button
          type="button"
          onClick={() => showNoteDetail(note)}
          className="text-left after:absolute after:inset-0"
        >
          <Badge tone={noteTone(note)}>{note.jenis ?? 'Catatan'}</Badge>
        </button>
        {note.tanggal && <span className="ml-2 text-muted text-xs">{spokenDay(note.tanggal)}</span>}
        <p className={cx('mt-1 whitespace-pre-line break-words text-sm', !isWhole && 'line-clamp-3')}>
          {note.catatan}
        </p>
      </div>
      <RowActions
        className="relative z-1 -mr-2"
        actions={[
          {
            label: 'Hapus catatan',
            icon: Trash2,
            danger: true,
            onClick: guarded(() => askToDelete('Hapus Catatan?', () => deleteNote(idSekolah, note.id))),
          },
        ]}
      />
    </div>
  );

  // Built before the branch because both layouts place it: notes can be read, added and deleted in
  // a purged term too.
  const notes = (
    <Book
      title="Catatan Siswa"
      note="Bimbingan & Konseling"
      rows={catatan}
      first={4}
      empty="Belum ada catatan khusus untuk siswa ini."
      all={['Semua Catatan Siswa', 'Catatan Tercatat']}
      actions={
        <Button size="sm" icon={Plus} onClick={guarded(() => setForm('note'))}>
          Catat
        </Button>
      }
    >
      {noteRow}
    </Book>
  );
  // Has to accompany `notes` in both branches. Without it the button in a purged term would set
  // `form` and nothing would open.
  const noteForm = (
    <NoteForm
      open={form === 'note'}
      onClose={() => setForm(null)}
      user={user}
      nis={student.nis}
      period={period}
    />
  );
  // Leaves the figures out altogether: with the rows gone they would claim 0 days of attendance
  // instead of saying that the data has moved. The archive button isn't guarded, since opening it
  // changes nothing.
  if (isPurged)
    return (
      <div className="space-y-4 lg:space-y-5">
        <Card>
          <PeriodPurgedNotice action={<Button onClick={onArchive}>Buka Arsip Historis</Button>} />
        </Card>
        {notes}
        {noteForm}
      </div>
    );

  // Late days are part of the first figure, not an addition to it: one day on time and one day
  // late show 2 and 1. The chart's `summary` repeats its points as text, from the same trendOf as
  // the drawing, so the two agree.
  return (
    <div className="space-y-4 lg:space-y-5">
      <Figures
        label="Ringkasan"
        figures={[
          { key: 'hadir', label: 'Total Hadir', value: presentDays(absensi), note: 'Hari' },
          { key: 'telat', label: 'Terlambat', value: countDays(absensi, 'Terlambat'), note: 'Hari' },
          {
            key: 'rata',
            label: 'Rata-Rata Nilai',
            value: average === null ? '–' : showDecimals(average),
            note: 'Akumulasi Semua Tugas',
          },
        ]}
      />
      <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,2fr)_minmax(0,1fr)] lg:gap-5">
        <div className="min-w-0 space-y-4 lg:space-y-5">
          <ChartFrame
            title="Grafik Tren Akademik"
            height={200}
            summary={trendOf(nilai)
              .map(({ name, skor }) => `${name}: ${skor}`)
              .join(', ')}
          >
            <GradeTrend points={trendOf(nilai)} />
          </ChartFrame>
          <Book
            title="Riwayat Evaluasi"
            rows={nilai}
            first={10}
            empty="Belum ada riwayat evaluasi."
            all={['Semua Nilai Evaluasi', 'Riwayat Tercatat']}
            actions={
              <Button size="sm" icon={Plus} onClick={guarded(() => setForm('grade'))}>
                Input Baru
              </Button>
            }
          >
            {gradeRow}
          </Book>
        </div>
        <div className="min-w-0 space-y-4 lg:space-y-5">
          {notes}
          <Card title="Catatan Sikap" note="(Dezez URE)">
            <p className="text-muted text-sm">Belum ada catatan dari Dezez URE.</p>
          </Card>
          <Book
            title="Riwayat Kehadiran"
            rows={absensi}
            first={5}
            empty="Belum ada data."
            all={['Semua Riwayat Kehadiran', 'Data Tercatat']}
          >
            {attendanceRow}
          </Book>
        </div>
      </div>
      <GradeForm
        open={form === 'grade'}
        onClose={() => setForm(null)}
        user={user}
        student={student}
        period={period}
        subjects={subjects}
      />
      {noteForm}
    </div>
  );
}
