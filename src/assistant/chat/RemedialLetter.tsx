/*
 * Shows a remedial letter as a sheet of paper in a panel and prints that same sheet. The student's
 * facts come from the action's values, the school's letterhead and pass marks from the session's
 * user. Missing facts become dashes or general words, so the preview can be drawn from an empty
 * set of values. Printing waits until the letterhead has been loaded.
 */
import { Printer } from 'lucide-react';
import type { ReactNode } from 'react';
import type { RestsOn } from '@/core/backend/readAnew';
import { Letterhead } from '@/core/documents/Letterhead';
import { DEFAULT_MASTER_KOP } from '@/core/documents/masterKop';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { Signatures } from '@/core/documents/Signatures';
import { useLetterhead } from '@/core/documents/useLetterhead';
import { formatLongDate, weekdayName } from '@/core/lib/dates';
import { readSession } from '@/core/session/sessionRecord';
import { kkmForClass } from '@/grades/shared/kkm';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import type { NeloAction } from './tags';

/**
 * Marks the paper in the page and tells hybridPrintElement what to print, so both places must use
 * the same id.
 */
const ID = 'surat-remedial';

interface RemedialLetterProps {
  values: NeloAction['values'];
  restsOn: RestsOn;
  open: boolean;
  onClose: () => void;
}

/** A letter that tells parents of remedial lessons, as it will print. */
export function RemedialLetter({ values, restsOn, open, onClose }: RemedialLetterProps) {
  const { judul, mapel, skor } = values;
  // `||` also catches an empty name. The result serves the address, the table and the name of the
  // print.
  const nama = values.nama || '-';
  const title = judul || 'SURAT PEMBERITAHUAN PELAKSANAAN REMEDIAL';
  const today = new Date();
  const user = readSession();
  // The second argument is true only with the panel open and a user in the session. The empty
  // school id is therefore never paired with true when nobody is signed in.
  const letterhead = useLetterhead(user?.id_sekolah ?? '', open && user !== null);
  // Fills the preview until the school's own letterhead is there. The print button looks at
  // `letterhead.data` and not at `kop`, so this default can't be printed with it.
  const kop = letterhead.data ?? DEFAULT_MASTER_KOP;
  // The score is compared with this after its decimal comma becomes a point: "62,5" is read as
  // 62.5, and with a pass mark of 75 the sheet adds "(Di bawah KKM 75)". A score that isn't a
  // number becomes NaN, which is below nothing, so the remark stays away.
  const passMark = kkmForClass(values.kelas, user?.kkm_map, mapel);

  // The printing code is imported on the first press, not with the letter. `restsOn` goes along,
  // as it does for the WhatsApp messages.
  async function print() {
    const { hybridPrintElement } = await import('@/core/documents/hybridPrint');
    await hybridPrintElement(ID, `${title} ${nama}`, false, restsOn);
  }

  return (
    <Panel
      open={open}
      onClose={onClose}
      size="lg"
      title={judul || 'Dokumen Resmi Sekolah'}
      footer={
        <>
          <Button onClick={onClose}>Tutup</Button>
          <Button variant="primary" icon={Printer} disabled={!letterhead.data} onClick={() => void print()}>
            Cetak Surat (Print / PDF)
          </Button>
        </>
      }
    >
      <PaperView id={ID}>
        <Sheet className="text-[11pt]">
          <Letterhead of={kop} title={title} subtitle={`No: 421.3 / NELO-TA / ${today.getFullYear()}`} />
          <p className="mt-[8mm]">
            Kepada Yth.
            <br />
            <b>Bapak/Ibu Wali dari: {nama}</b>
            <br />
            Di Tempat
          </p>
          <p className="mt-[6mm] text-justify">
            Dengan hormat, sehubungan dengan hasil evaluasi capaian pembelajaran siswa pada mata pelajaran{' '}
            <b>{mapel || 'Terkait'}</b> semester ini, bersama surat ini kami menginformasikan bahwa ananda:
          </p>
          <dl className="my-[5mm] grid grid-cols-[40mm_1fr] gap-y-[1mm] border border-black px-[5mm] py-[3mm]">
            <Fact label="Nama Lengkap">
              <b>{nama}</b>
            </Fact>
            <Fact label="Kelas">{values.kelas || '-'}</Fact>
            <Fact label="Mata Pelajaran">{mapel || '-'}</Fact>
            <Fact label="Nilai Terakhir">
              {skor ? <b className="text-[#b91c1c]">{skor}</b> : '-'}
              {skor && Number(skor.replace(',', '.')) < passMark && ` (Di bawah KKM ${passMark})`}
            </Fact>
          </dl>
          <p className="text-justify">
            Perlu mengikuti program bimbingan remedial yang dijadwalkan oleh guru pengampu. Mohon dukungan dan
            pendampingan Bapak/Ibu di rumah demi kelancaran proses belajar ananda.
          </p>
          <Signatures of={[{ title: 'Guru Pengampu / Wali Kelas,' }]} />
          <p className="mt-auto pt-[5mm] text-[9pt]">
            Dicetak melalui TaviNelo
            <br />
            {weekdayName(today)}, {formatLongDate(today)}
          </p>
        </Sheet>
      </PaperView>
    </Panel>
  );
}

/**
 * A fragment and not a box around the pair: `dt` and `dd` must be direct children of the grid to
 * fall into its two columns.
 */
const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <>
    <dt>{label}</dt>
    <dd>: {children}</dd>
  </>
);
