/*
 * Shows the outcome of a successful report card check: school and student, the card's key facts,
 * who signed it, and the code with the time of the check. What appears depends on whether the
 * record carries its contents. Without them the name, class, semester and year remain, a hint asks
 * for the QR code to be scanned, and the signers are left out altogether. The kind of card picks
 * the badge and decides whether a final decision may be listed. Missing school details are
 * replaced by general wording.
 */
import { BadgeCheck } from 'lucide-react';
import { Link } from 'react-router';
import { clockWithPoint, formatLongDate, weekdayName } from '@/core/lib/dates';
import { Badge } from '@/ui/Badge';
import { Card } from '@/ui/Card';
import { Facts } from '@/ui/Facts';
import { plainClass } from '../rules/people';
import type { RaporKind, ValidRapor } from '../rules/validation';
import { Verdict } from './Verdict';

interface Signer {
  title: string;
  nama: string;
  /**
   * Left out for the class teacher, which drops the line; the head's is passed as "-" when blank,
   * so that line stays.
   */
  nip?: string;
  /**
   * Set only for the class teacher here; it adds the mark of electronic approval under the name.
   */
  isElectronic?: boolean;
}

function SignerFacts({ title, nama, nip, isElectronic }: Signer) {
  return (
    <div className="min-w-0">
      <p className="text-muted text-xs">{title}</p>
      <p className="break-words font-semibold text-sm">{nama}</p>
      {nip && <p className="text-muted text-xs tabular-nums">NIP: {nip}</p>}
      {isElectronic && (
        <p className="mt-1 flex items-center gap-1 text-good text-xs">
          <BadgeCheck className="size-3.5" /> Disahkan Elektronik
        </p>
      )}
    </div>
  );
}

interface RaporResultProps {
  card: ValidRapor;
  /**
   * "PTS" gets the mid-term badge and any other kind the end-of-semester one. The final decision
   * needs exactly "SEMESTER" and a value that isn't null.
   */
  tipe: RaporKind;
  /**
   * Passed in rather than read from the clock while rendering, so the displayed time of the check
   * doesn't move on when the page renders again.
   */
  verifiedAt: Date;
}

/** A genuine report card, in the order of the paper in the reader's other hand. */
export function RaporResult({ card, tipe, verifiedAt }: RaporResultProps) {
  // The contents, isi, can be absent, so each use of them below is guarded; the school's details
  // are read without such a check and must be present.
  const { isi, sekolah } = card;
  // A general title derived from the school's name, whatever its case: "MADRASAH ALIYAH 1" gives
  // "Kepala Madrasah", "SMA 1" gives "Kepala Sekolah". It steps in when the school has no title of
  // its own for the head, and also in place of a missing name.
  const head = /madrasah/i.test(sekolah.namaSekolah) ? 'Kepala Madrasah' : 'Kepala Sekolah';
  // Trimmed first, so a number made up of spaces counts as missing and shows as a dash.
  const nip = sekolah.nipKepsek.trim();
  return (
    <>
      <Verdict badge="Terverifikasi Asli & Sah" title="DOKUMEN E-RAPORT RESMI">
        Dokumen hasil belajar ini tercatat sah secara digital pada Pangkalan Data TaviNelo.
      </Verdict>

      <Card>
        <p className="font-semibold text-base">{sekolah.namaSekolah || 'Sekolah Terdaftar TaviNelo'}</p>
        <p className="text-muted text-sm">{sekolah.alamatSekolah || 'Alamat Institusi Terverifikasi'}</p>
        <div className="mt-4 flex items-center gap-3 border-line border-t pt-4">
          <span
            aria-hidden
            className="grid size-12 shrink-0 place-items-center rounded-full bg-accent-soft font-bold text-accent-strong text-lg"
          >
            {card.nama.charAt(0)}
          </span>
          <div className="min-w-0">
            <p className="text-muted text-xs">Peserta Didik</p>
            <h2 className="break-words text-lg leading-tight">{card.nama}</h2>
          </div>
        </div>
        <p className="mt-3 flex flex-wrap gap-1.5">
          {isi && <Badge>NIS: {isi.nis}</Badge>}
          <Badge>Kelas {plainClass(card.kelas) || '-'}</Badge>
          {isi && <Badge tone="accent">{tipe === 'PTS' ? 'Rapor PTS / STS' : 'Rapor Akhir Semester'}</Badge>}
        </p>
        <Facts
          className="mt-3"
          facts={[
            ['Semester', card.semester],
            ['Tahun Ajaran', card.tahun_ajaran],
            isi && ['Mata Pelajaran', isi.jumlah_mapel > 0 ? `${isi.jumlah_mapel} Mapel` : 'Lengkap'],
            isi && ['Rata-rata Nilai', isi.rata_rata === '-' ? 'Terisi' : `${isi.rata_rata} / 100`],
            tipe === 'SEMESTER' &&
              isi?.keputusan_akhir != null && [
                'Keputusan Akhir Semester:',
                <span key="keputusan" className="uppercase">
                  {isi.keputusan_akhir}
                </span>,
              ],
          ]}
        />
        {!isi && (
          <p className="mt-3 text-muted text-sm">Nilainya terlihat setelah kode QR pada rapor dipindai.</p>
        )}
      </Card>

      {isi && (
        <Card title="Otoritas Pengesahan Dokumen">
          <div className="grid gap-4 sm:grid-cols-2">
            <SignerFacts title="Wali Kelas" nama={isi.wali_nama} isElectronic />
            <SignerFacts
              title={sekolah.sebutanKepala.trim() || head}
              nama={sekolah.namaKepsek.trim() || head}
              nip={nip || '-'}
            />
          </div>
        </Card>
      )}

      <Card>
        <p className="text-muted text-xs">KODE VALIDASI:</p>
        <p className="select-all whitespace-nowrap font-mono text-[18px]">{card.hash}</p>
        <p className="mt-3 text-muted text-xs">WAKTU CEK SISTEM:</p>
        <p className="text-sm">
          {weekdayName(verifiedAt)}, {formatLongDate(verifiedAt)} • {clockWithPoint(verifiedAt)} WIB
        </p>
      </Card>

      <footer className="flex flex-wrap items-center justify-between gap-3 text-sm">
        <Link to="/" className="text-accent-strong underline underline-offset-2">
          Portal Resmi TaviNelo
        </Link>
        <Badge tone="good" icon={BadgeCheck}>
          Terverifikasi pada Sistem TaviNelo
        </Badge>
      </footer>
    </>
  );
}
