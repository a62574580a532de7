/*
 * Presents a letter found in the register: a verdict on top, its main facts below, and a way back
 * to the start page. Several facts have a fallback, so a sparsely filled record still reads well:
 * the subject gives way to the kind of letter, and a missing position to "KEPALA SEKOLAH". The
 * link to the original file appears only if its address passes the URL check, and it opens in a
 * new tab without access to this page.
 */
import { ExternalLink } from 'lucide-react';
import { Link } from 'react-router';
import { spokenDay } from '@/core/lib/dates';
import { isSafeUrl } from '@/core/lib/html';
import { Card } from '@/ui/Card';
import { Facts } from '@/ui/Facts';
import type { ValidLetter } from '../rules/validation';
import { Verdict } from './Verdict';

/** A letter that the school has in its register. */
export function LetterResult({ letter }: { letter: ValidLetter }) {
  // The verifier comes first, then the head's name, then a dash. Empty strings are passed over as
  // well as null, so the line never shows a position with a blank before it.
  const signer = letter.verifikator || letter.nama_kepsek || '-';
  return (
    <>
      <Verdict title="DOKUMEN VALID">Dokumen ini telah ditandatangani secara elektronik</Verdict>
      <Card title="Informasi Dokumen">
        <Facts
          facts={[
            ['Jenis Dokumen :', letter.perihal || letter.jenis_surat],
            ['Nomor Surat :', letter.nomor_surat],
            ['Tanggal :', spokenDay(letter.tanggal)],
            ['Atas Nama :', letter.asal_tujuan],
            [
              <span key="label" className="inline-block w-30">
                Verifikator / Penandatangan :
              </span>,
              <span key="signer">
                <span className="uppercase">{signer}</span> - {letter.jabatan || 'KEPALA SEKOLAH'}
              </span>,
            ],
            ['Lampiran :', letter.lampiran],
          ]}
        />
        {isSafeUrl(letter.file_url) && (
          <a
            href={letter.file_url!}
            target="_blank"
            rel="noopener noreferrer"
            className="mt-4 flex min-h-control items-center justify-center gap-2 rounded-control bg-accent px-4 font-medium text-sm text-white hover:bg-accent-strong"
          >
            <ExternalLink className="size-4.5" />
            Lihat Dokumen Asli
          </a>
        )}
      </Card>
      <Link to="/" className="inline-block text-accent-strong text-sm underline underline-offset-2">
        Buka Panel E-Office TaviNelo
      </Link>
    </>
  );
}
