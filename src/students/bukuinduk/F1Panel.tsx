import { useQuery } from '@tanstack/react-query';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import { Letterhead } from '@/core/documents/Letterhead';
import { type MasterKopConfig, masterKop } from '@/core/documents/masterKop';
import { DOTTED_LINE, headSignature } from '@/core/documents/masterKopHtml';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import type { Paper } from '@/core/documents/paper';
import { Signatures } from '@/core/documents/Signatures';
import { titleOfHead } from '@/core/lib/letterhead';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { SkeletonCard } from '@/ui/Skeleton';
import { useLast } from '@/ui/useLast';
import { classOfEntry, formatStudentDate, sexName } from '../student';
import { type ListedStudent, type StudentRecord, studentRecord } from './queries';

const SHEET_ID = 'lembar-buku-induk';
/** Room at the sides for the holes of the paper book's binding. */
const BOOK_PAPER: Paper = { width: 210, height: 297, margin: [15, 20, 15] };

interface F1PanelProps {
  idSekolah: string;
  /** Null while nothing is to be printed. */
  student: ListedStudent | null;
  onClose: () => void;
}

/** The sheet that stands for a student in the school's paper book. */
export function F1Panel({ idSekolah, student, onClose }: F1PanelProps) {
  const shown = useLast(student);
  const record = useQuery({ ...studentRecord(idSekolah, shown?.id ?? ''), enabled: student !== null });
  const kop = useQuery({ ...masterKop(idSekolah), staleTime: 0, enabled: student !== null });
  // A sheet in the book is for good: it is printed of what has been read since it was asked for.
  const isCurrent = [record, kop].every(({ isSuccess, fetchStatus }) => isSuccess && fetchStatus === 'idle');
  return (
    <Panel
      open={student !== null}
      onClose={onClose}
      size="full"
      title="Lembar Buku Induk (F-1)"
      note={shown?.nama}
      footer={
        <>
          <Button onClick={onClose}>Tutup</Button>
          <Button
            variant="primary"
            disabled={!isCurrent}
            onClick={() =>
              hybridPrintElement(SHEET_ID, `Buku_Induk_${shown?.nis}`, false, [
                studentRecord(idSekolah, shown?.id ?? '').queryKey,
              ])
            }
          >
            Cetak (Ctrl+P)
          </Button>
        </>
      }
    >
      <AsyncView query={record} loading={<SkeletonCard />} errorTitle="Biodata belum bisa dimuat">
        {found =>
          kop.data ? (
            <PaperView id={SHEET_ID} paper={BOOK_PAPER}>
              <F1Sheet student={found} kop={kop.data} />
            </PaperView>
          ) : (
            <SkeletonCard />
          )
        }
      </AsyncView>
    </Panel>
  );
}

type Line = readonly [number: string, label: string, value?: string];

function Lines({ title, lines }: { title: string; lines: readonly Line[] }) {
  return (
    <section className="mt-[5mm]">
      <h3 className="border-black/40 border-b pb-[1mm] font-bold text-[11.5pt]">{title}</h3>
      <table className="mt-[1mm] w-full table-fixed border-collapse text-[11pt] [&_td]:py-[1.1mm] [&_td]:align-top">
        <colgroup>
          <col className="w-[9mm]" />
          <col className="w-[52mm]" />
          <col className="w-[4mm]" />
          <col />
        </colgroup>
        <tbody>
          {lines.map(([number, label, value], at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a printed form keeps its lines
            <tr key={at}>
              <td>{number}</td>
              {value === undefined ? (
                <td colSpan={3} className="font-bold">
                  {label}
                </td>
              ) : (
                <>
                  <td className={number ? undefined : 'pl-[4mm]!'}>{label}</td>
                  <td>:</td>
                  <td
                    className={label === 'Nama Lengkap' && number ? 'break-words font-bold' : 'break-words'}
                  >
                    {value}
                  </td>
                </>
              )}
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}

function F1Sheet({ student, kop }: { student: StudentRecord; kop: MasterKopConfig }) {
  const { nis, nisn, tempat_lahir, tanggal_lahir, foto } = student;
  return (
    <Sheet>
      <Letterhead of={kop} title="LEMBAR BUKU INDUK SISWA" />
      <Lines
        title="A. KETERANGAN DATA PRIBADI"
        lines={[
          ['1.', 'Nama Lengkap', student.nama.toUpperCase()],
          ['2.', 'Nomor Induk / NISN', `${nis} / ${nisn || '-'}`],
          ['3.', 'Tempat, Tanggal Lahir', `${tempat_lahir || '-'}, ${formatStudentDate(tanggal_lahir)}`],
          ['4.', 'Jenis Kelamin', sexName(student.jk)],
          ['5.', 'Alamat Lengkap', student.alamat || '-'],
          ['6.', 'No. Telepon / HP', student.no_hp || '-'],
          ['7.', 'Diterima di Kelas', classOfEntry(student) || DOTTED_LINE],
          ['8.', 'Tanggal Diterima', formatStudentDate(student.tgl_masuk)],
          ['9.', 'Asal Sekolah', student.sekolah_asal || '-'],
        ]}
      />
      <Lines
        title="B. KETERANGAN ORANG TUA / WALI"
        lines={[
          ['10.', 'Identitas Ayah Kandung'],
          ['', 'a. Nama Lengkap', student.nama_ayah || '-'],
          ['', 'b. Pekerjaan', student.pekerjaan_ayah || '-'],
          ['11.', 'Identitas Ibu Kandung'],
          ['', 'a. Nama Lengkap', student.nama_ibu || '-'],
          ['', 'b. Pekerjaan', student.pekerjaan_ibu || '-'],
        ]}
      />
      <footer className="mt-auto flex items-end justify-between pt-[8mm]">
        <div className="grid h-[40mm] w-[30mm] place-items-center overflow-hidden border border-black text-[9pt] text-black/60">
          {foto ? <img src={foto} alt="" className="size-full object-cover" /> : 'Pas Foto 3x4'}
        </div>
        <div className="flex-1">
          <Signatures of={[headSignature(kop, `${titleOfHead(kop)},`)]} />
        </div>
      </footer>
    </Sheet>
  );
}
