import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { queryClient } from '@/core/backend/queryClient';
import { todayWib } from '@/core/lib/dates';
import { readPeriodOfDay } from '@/core/lib/schoolPeriods';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { saveGradeRows } from '@/grades/shared/gradeRows';
import { CountField } from '@/ui/CountField';
import { TextField } from '@/ui/TextField';
import type { HomeworkTask } from '../shared/homework';
import { type HomeworkSignOff, signOffsOf } from './queries';
import {
  DEFAULT_SCORES,
  gradeRows,
  proposedName,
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

interface SyncForm extends VerdictScores {
  jenis: string;
}

interface SyncFieldsProps {
  task: HomeworkTask;
  count: number;
  start: SyncForm;
  onChange: (form: SyncForm) => void;
}

function SyncFields({ task, count, start, onChange }: SyncFieldsProps) {
  const [form, setForm] = useState(start);
  const change = (part: Partial<SyncForm>) => {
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

/** Carries what was found in the books into the grade book. The same name again replaces the earlier scores. */
export async function handleSinkronNilai(task: HomeworkTask, user: SessionUser, onStart: OnStart) {
  // The books may have been looked through on another device since this page was opened.
  const readVerdicts = () => queryClient.fetchQuery({ ...signOffsOf(task), staleTime: 0 });
  const fail = (error: unknown) => {
    const text = messageOf(error) || 'Tidak dapat menyimpan nilai ke Buku Nilai.';
    void dialogService.fire('Gagal Sinkron', text, 'error');
  };
  let all: HomeworkSignOff[];
  try {
    all = await readVerdicts();
  } catch (error) {
    return fail(error);
  }
  const count = all.filter(({ status_guru }) => status_guru !== UNCHECKED).length;
  if (count === 0) {
    await dialogService.fire(
      'Belum Ada Verifikasi',
      'Verifikasi minimal satu siswa (Lengkap / Revisi / Tidak Mengerjakan) sebelum menyinkronkan ke Buku Nilai.',
      'info',
    );
    return;
  }
  let form: SyncForm = { ...DEFAULT_SCORES, jenis: proposedName(task) };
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
      if (form.jenis.trim()) return true;
      dialogService.showValidationMessage('Nama jenis nilai wajib diisi.');
      return false;
    },
  });
  if (!isConfirmed) return;
  onStart();
  const jenis = form.jenis.trim();
  try {
    const rows = gradeRows(await readVerdicts(), {
      task,
      jenis,
      scores: form,
      teacher: user.nama,
      // Books of June that are looked through in July still count for June.
      period: await readPeriodOfDay(task.id_sekolah, todayWib(new Date(task.created_at))),
    });
    const outcome = await saveGradeRows(rows);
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
    fail(error);
  }
}
