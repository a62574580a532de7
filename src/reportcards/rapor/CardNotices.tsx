/*
 * Shows two warnings that name students on the way to printed report cards: one for end-of-year
 * decisions not yet filled in, one for absences that differ between recap and lesson attendance.
 * Both draw nothing for an empty list. The second can also act: its button asks for confirmation,
 * calls takeLessonAbsences for the listed students, then reloads the cards.
 */
import { useMutation } from '@tanstack/react-query';
import { dialogService } from '@/core/app/dialogService';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { Notice } from '@/ui/Notice';
import { NotedStudents } from '../NotedStudents';
import type { SchoolPeriod } from '../periodReads';
import { takeLessonAbsences } from '../recaps';
import type { OtherAbsences, RaporStudent } from './loadRaporData';

const NAMED = 3;

/**
 * Keeps a notice short for a large class: five students give three names and “dan 2 siswa
 * lainnya”, while exactly three give no ending.
 */
function namesOf(students: readonly Pick<RaporStudent, 'nama'>[]): string {
  const rest = students.length - NAMED;
  const names = students.slice(0, NAMED).map(({ nama }) => nama);
  return names.join(', ') + (rest > 0 ? ` dan ${rest} siswa lainnya` : '');
}

/** Nobody is promoted by default: whose card would say nothing of it, is named before it is handed out. */
export function DecisionNotice({ students }: { students: readonly RaporStudent[] }) {
  if (students.length === 0) return null;
  return (
    <Notice tone="attention" className="mb-4">
      Keputusan akhir tahun belum diisi, jadi tidak tercetak: {namesOf(students)}. Isi lewat Rekap, atau untuk
      seluruh kelas lewat Sync Rekap Massal.
    </Notice>
  );
}

interface AbsenceNoticeProps {
  period: SchoolPeriod;
  students: readonly OtherAbsences[];
  /** Makes the cards anew. */
  reload: () => Promise<unknown>;
}

/** Recaps keep the days of absence of their first save. Whoever prints them hears when the lessons know other ones. */
export function AbsenceNotice({ period, students, reload }: AbsenceNoticeProps) {
  // The reload is awaited inside the mutation, so the button stays busy until it is done, and a
  // failure of either step reaches onError. With networkMode always, an attempt without a
  // connection runs and can fail visibly; by default it would be paused.
  const taking = useMutation({
    mutationFn: async () => {
      await takeLessonAbsences(
        period,
        students.map(({ nis }) => nis),
      );
      await reload();
    },
    networkMode: 'always',
    onError: error => dialogService.fire('Ketidakhadiran belum diperbarui', messageOf(error), 'error'),
  });
  // This return must stay below useMutation: React needs the same hooks in each render, also when
  // the list becomes empty after a reload.
  if (students.length === 0) return null;

  async function ask() {
    const { isConfirmed } = await dialogService.fire({
      icon: 'question',
      title: 'Ganti ketidakhadiran di rekap?',
      html: (
        <>
          <p>Angka yang tersimpan diganti dengan hitungan presensi pelajaran (Sakit / Izin / Alpha):</p>
          <NotedStudents entries={students} />
        </>
      ),
      confirmButtonText: 'Ya, Pakai Presensi',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (isConfirmed) taking.mutate();
  }

  return (
    <Notice
      tone="attention"
      className="mb-4"
      action={
        <Button size="sm" busy={taking.isPending} onClick={ask}>
          Pakai Presensi
        </Button>
      }
    >
      Ketidakhadiran di rekap berbeda dari presensi pelajaran: {namesOf(students)}.
    </Notice>
  );
}
