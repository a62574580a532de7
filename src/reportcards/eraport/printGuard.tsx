/*
 * Puts what stands in the way of printing report cards to the user in a dialog and turns the
 * answer into a boolean. Nothing here prints or works out who is ready: the caller hands in the
 * finished lock and acts on the result. The two results differ in meaning: mayPrintAll gives leave
 * to print, while true from explainMissingWeights still leaves the cards unprinted. Both wait for
 * their dialog to close, so callers have to await them.
 */
import { dialogService } from '@/core/app/dialogService';
import { NotedStudents } from '../NotedStudents';
import type { BulkPrintLock, LowGrade } from '../rules/readiness';

function lowGrades(lowList: readonly LowGrade[]): string {
  // Names the first three grades in the order of the list and only counts the rest: five entries
  // give three such as "IPA (60)" and then " +2". With exactly three nothing is appended, and an
  // empty list gives an empty text.
  const first = lowList.slice(0, 3).map(({ mapel, nilai }) => `${mapel} (${nilai})`);
  return first.join(', ') + (lowList.length > 3 ? ` +${lowList.length - 3}` : '');
}

/** Without the school's weights nothing is printed. Resolves to true when the user wants to set them now. */
export async function explainMissingWeights(canManage: boolean): Promise<boolean> {
  if (!canManage) {
    await dialogService.fire({
      icon: 'warning',
      title: 'Bobot Penilaian Belum Dikonfigurasi',
      text: 'Administrator atau Waka Kurikulum belum menyimpan persentase bobot penilaian rapor di sistem. Silakan hubungi Admin atau Kepala Sekolah untuk mengatur konfigurasi bobot nilai sebelum rapor dicetak.',
      confirmButtonText: 'Mengerti',
    });
    // The dialog above offers nothing to choose, so the answer is false however it was closed.
    return false;
  }
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Bobot Penilaian Belum Diatur',
    text: 'Untuk menjamin keakuratan nilai rapor, silakan tentukan dan simpan persentase bobot penilaian terlebih dahulu sebelum mencetak rapor.',
    confirmButtonText: 'Atur Bobot Sekarang',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

/** Whether the cards of a whole list may be printed: complete grades are a must, those below the pass mark a question. */
export async function mayPrintAll(
  kelas: string,
  { isLocked, totalMapel, incompleteStudents, belowKkmStudents }: BulkPrintLock,
): Promise<boolean> {
  // The lock comes before the question about low grades and can't be confirmed away. A class
  // without any recorded subject gets its own text, as there is no count to hold its students
  // against; otherwise each one is noted with a share such as "9/12 mapel".
  if (isLocked) {
    await dialogService.fire({
      icon: 'error',
      title: 'Cetak Massal Dikunci',
      confirmButtonText: 'Mengerti',
      html:
        totalMapel === 0 ? (
          <p>
            Belum ada nilai mata pelajaran yang tercatat untuk kelas <b>{kelas}</b> pada semester ini.
            Lengkapi input nilai terlebih dahulu.
          </p>
        ) : (
          <>
            <p>
              Cetak massal dikunci karena {incompleteStudents.length} siswa masih memiliki nilai mapel yang
              kurang dari {totalMapel} mapel kelas:
            </p>
            <NotedStudents
              entries={incompleteStudents.map(({ count, total, ...student }) => ({
                ...student,
                note: `${count}/${total} mapel`,
              }))}
            />
            <p>
              Lengkapi nilai yang kosong terlebih dahulu (atau gunakan tombol Cetak per siswa jika darurat).
            </p>
          </>
        ),
    });
    return false;
  }
  if (belowKkmStudents.length === 0) return true;
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Peringatan: Ada Nilai di Bawah KKM',
    html: (
      <>
        <p>
          Seluruh mata pelajaran sudah lengkap, namun terdapat {belowKkmStudents.length} siswa yang masih
          memiliki nilai di bawah KKM:
        </p>
        <NotedStudents
          entries={belowKkmStudents.map(({ lowList, ...student }) => ({
            ...student,
            note: lowGrades(lowList),
          }))}
        />
        <p>Apakah Anda yakin ingin tetap melanjutkan cetak massal rapor?</p>
      </>
    ),
    confirmButtonText: 'Tetap Cetak Massal',
    showCancelButton: true,
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}
