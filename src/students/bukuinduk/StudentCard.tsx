/*
 * Shows one student's full record in a panel, with a way to print the book sheet and to view or
 * download the photo. The listed student only says whom to show: the details come from a query of
 * their own, which runs while the card is open. Once the record is there it is laid out together
 * with a notice of whatever is still incomplete. The photo opens in a dialog whose second button
 * downloads it.
 */
import { useQuery } from '@tanstack/react-query';
import { Printer } from 'lucide-react';
import { dialogService } from '@/core/app/dialogService';
import { readSex } from '@/core/lib/students';
import { AsyncView } from '@/ui/AsyncView';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { SkeletonList } from '@/ui/Skeleton';
import { useLast } from '@/ui/useLast';
import { formatStudentDate, listIncompleteStudentData, sexName } from '../student';
import { type ListedStudent, type StudentRecord, studentRecord } from './queries';

interface StudentCardProps {
  idSekolah: string;
  /** Null while the card is closed. */
  student: ListedStudent | null;
  /**
   * Gets the listed student and not the full record, so printing can be asked for before the
   * record has loaded.
   */
  onPrint: (student: ListedStudent) => void;
  onClose: () => void;
}

/** All that the office knows of one student. */
export function StudentCard({ idSekolah, student, onPrint, onClose }: StudentCardProps) {
  // On closing, student turns null at once. Keeping the last one leaves the number in the heading
  // and the record beneath it in place while the panel goes away.
  const shown = useLast(student);
  // The key follows the kept student, while enabled follows the real one: a closed card goes on
  // showing what it has but doesn't start a read.
  const record = useQuery({
    ...studentRecord(idSekolah, shown?.id ?? ''),
    enabled: student !== null,
  });
  return (
    <Panel
      open={student !== null}
      onClose={onClose}
      size="lg"
      title="Biodata Siswa"
      note={`ID SISTEM: ${shown?.nis ?? ''}`}
      tools={
        <Button
          icon={Printer}
          className="max-sm:[&>svg]:hidden"
          title="Cetak Lembar Buku Induk (F-1)"
          onClick={() => student && onPrint(student)}
        >
          Cetak F-1
        </Button>
      }
    >
      <AsyncView query={record} loading={<SkeletonList rows={5} />} errorTitle="Biodata belum bisa dimuat">
        {found => <Biodata student={found} />}
      </AsyncView>
    </Panel>
  );
}

/**
 * Needs a record with a photo, as the assertions on foto show. Its one caller is the button that
 * is drawn only when there is one.
 */
async function showStudentPhoto({ nama, nis, foto }: StudentRecord): Promise<void> {
  // The dialog's cancel button serves as the download button, and the confirm button closes.
  const { dismiss } = await dialogService.fire({
    html: <img src={foto!} alt={`Foto ${nama}`} className="mx-auto max-h-[70dvh] rounded-control" />,
    width: 640,
    confirmButtonText: 'Tutup',
    showCancelButton: true,
    cancelButtonText: 'Unduh Foto',
  });
  // Closing the dialog in another way leaves a different reason here, so only a press on "Unduh
  // Foto" goes on to the download.
  if (dismiss !== 'cancel') return;
  try {
    const photo = await fetch(foto!);
    // fetch rejects only when no answer comes; a 404 resolves as usual. Without this check the
    // body of an error page would be saved as the photo.
    if (!photo.ok) throw new Error(photo.statusText);
    // Loaded on demand, so the code for downloads is fetched only when somebody wants a photo. If
    // that fails, the same message appears as for a failed download.
    const { hybridDownloadBlob } = await import('@/core/documents/hybridDownload');
    // Each run of blanks becomes one underscore: NIS 1234 with the name "Nama Siswa" gives
    // Foto_1234_Nama_Siswa.jpg.
    await hybridDownloadBlob(await photo.blob(), `Foto_${nis}_${nama.replace(/\s+/g, '_')}.jpg`, []);
  } catch {
    void dialogService.fire('Error', 'Gagal mengunduh foto.', 'error');
  }
}

/**
 * Empty fields are shown with a word saying so and not left out, so that the office sees what is
 * lacking. The section on moving in is the exception: it appears only if a date or a former school
 * is recorded.
 */
function Biodata({ student }: { student: StudentRecord }) {
  const { nama, kelas, nisn, jk, foto, tgl_masuk, sekolah_asal } = student;
  // An empty list hides the notice altogether.
  const missing = listIncompleteStudentData(student);
  return (
    <div className="space-y-5">
      <div className="flex items-center gap-4">
        {foto ? (
          <button type="button" aria-label="Lihat foto" onClick={() => showStudentPhoto(student)}>
            <img src={foto} alt="Foto Siswa" className="size-24 rounded-card object-cover" />
          </button>
        ) : (
          <Avatar name={nama} size="lg" className="size-24! rounded-card! text-2xl!" />
        )}
        <div className="min-w-0">
          <h3 className="break-words text-lg uppercase">{nama}</h3>
          <p className="mt-1.5 flex flex-wrap gap-1.5">
            <Badge tone="accent">{kelas ?? '-'}</Badge>
            <Badge>NISN: {nisn || '-'}</Badge>
            <Badge tone={readSex(jk) === 'L' ? 'info' : 'care'}>{sexName(jk)}</Badge>
          </p>
        </div>
      </div>
      {missing.length > 0 && (
        <Notice tone="trouble" title="Data/Berkas Belum Lengkap!">
          Harap minta staf TU melengkapi data/berkas berikut:
          <ul className="mt-1 list-disc pl-5 sm:columns-2">
            {missing.map(item => (
              <li key={item}>{item}</li>
            ))}
          </ul>
        </Notice>
      )}
      <div className="grid gap-x-8 gap-y-5 md:grid-cols-2">
        <section>
          <h4 className="mb-1 text-sm">Data Pribadi</h4>
          <Facts
            facts={[
              [
                'Tempat & Kelahiran',
                `${student.tempat_lahir || 'Data Kosong'}, ${formatStudentDate(student.tanggal_lahir)}`,
              ],
              ['Alamat Domisili', student.alamat || 'Alamat belum diatur'],
              [
                'Kontak Telepon / WA',
                <span key="telepon" className="select-all text-base">
                  {student.no_hp || 'Tidak ada kontak'}
                </span>,
              ],
            ]}
          />
        </section>
        <section>
          <h4 className="mb-1 text-sm">Informasi Wali / Orang Tua</h4>
          <Facts
            facts={[
              ['Ayah Kandung', <Parent key="ayah" name={student.nama_ayah} job={student.pekerjaan_ayah} />],
              ['Ibu Kandung', <Parent key="ibu" name={student.nama_ibu} job={student.pekerjaan_ibu} />],
              ['No. WA Orang Tua / Wali', student.wa_ortu || student.no_telp || 'Tidak ada kontak'],
            ]}
          />
        </section>
        {(tgl_masuk || sekolah_asal) && (
          <section className="md:col-span-2">
            <h4 className="mb-1 text-sm">Riwayat Mutasi Masuk</h4>
            <Facts
              facts={[
                ['Tanggal Masuk (Registrasi)', formatStudentDate(tgl_masuk)],
                ['Sekolah Asal', sekolah_asal || 'Tidak dicatat'],
              ]}
            />
          </section>
        )}
      </div>
    </div>
  );
}

/**
 * Name and job fall back separately, so a known job is still shown under an unknown name.
 */
const Parent = ({ name, job }: { name: string | null; job: string | null }) => (
  <>
    {name || 'Tidak diketahui'}
    <span className="block font-normal text-muted text-xs">{job || 'Pekerjaan tidak dirinci'}</span>
  </>
);
