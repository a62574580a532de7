/*
 * Draws the two signing areas of a report card: the row with parents, validation code and homeroom
 * teacher, and the principal's block. Both build on the same pieces: a space of fixed height that
 * is either blank for a pen or holds images, and a name with its number below. Whether images
 * appear is settled by the caller, which passes a signature or leaves it out.
 */
import type { ReactNode } from 'react';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { SmartSignatureImg } from '@/core/documents/SmartSignatureImg';
import { validNipOrEmpty } from '@/core/lib/nip';
import { QrCode } from '@/ui/QrCode';
import { plainClass } from '../rules/people';
import { type CardContext, type CardView, decisionOf } from './cardContent';
import type { ReportCardPageData } from './loadRaporData';

/**
 * Takes its height from the same CSS variable as the space with images, so switching signatures on
 * or off does not move the lines below.
 */
const BY_HAND = <div className="h-(--ttd)" />;
/** The same room, with an image in it. */
const SIGNED = 'relative flex h-(--ttd) items-center justify-center';

/**
 * An empty number is printed as a dash, so the line keeps its place under the name.
 */
function Name({ nama, nip }: { nama: ReactNode; nip: string }) {
  return (
    <>
      <p className="break-words font-bold underline underline-offset-2">{nama}</p>
      <p>NIP. {nip || '-'}</p>
    </>
  );
}

interface SignatureRowProps {
  card: ReportCardPageData;
  context: CardContext;
  view: CardView;
  /**
   * Left out or empty, the teacher's space stays blank for signing by hand.
   */
  waliTtd?: string;
}

/** Parents, the code that proves the card, and the homeroom teacher. */
export function SignatureRow({ card, context, view, waliTtd }: SignatureRowProps) {
  const { kurikulum, selectedSemester, settings } = context;
  // Null except on the semester report of Genap with a decision filled in; the box above the code
  // is then not drawn at all.
  const decision = decisionOf(card.rekap, view.mode, selectedSemester);
  return (
    <div className="mt-(--gap) grid break-inside-avoid grid-cols-[1fr_56mm_1fr] gap-x-[3mm] text-center text-[10pt] leading-[12pt]">
      <div className="min-w-0">
        <p>Mengetahui,</p>
        <p>Orang Tua / Wali Siswa,</p>
        {BY_HAND}
        <p>( {'.'.repeat(40)} )</p>
      </div>
      <div className="flex min-w-0 flex-col items-center">
        {decision && (
          <p className="mb-[1.5mm] border-[0.5pt] border-black px-[2mm] py-[0.5mm] font-bold text-[9pt]">
            Keputusan : <span className="uppercase">{decision}</span>
          </p>
        )}
        <div className="border-[0.5pt] border-black p-[1.2mm]">
          <QrCode
            text={`${card.qrUrl}?tipe=${view.mode}&kur=${kurikulum}`}
            label="Kode validasi rapor"
            level="L"
            margin={0}
            className="block size-[42px]"
          />
        </div>
        <p className="mt-[1mm] font-mono text-[7.5pt]">VALIDASI: {card.hash}</p>
        <p className="text-[7.5pt]">Dokumen Digital Sah</p>
      </div>
      <div className="min-w-0">
        <p>{view.tanggal}</p>
        <p>Wali Kelas {plainClass(card.student.kelas)},</p>
        {waliTtd ? (
          <div className={SIGNED}>
            <SmartSignatureImg src={waliTtd} alt="TTD Wali Kelas" scale={settings.kop.ttdScale || 1} />
          </div>
        ) : (
          BY_HAND
        )}
        <Name nama={card.waliKelasNama} nip={card.waliKelasNip} />
      </div>
    </div>
  );
}

interface PrincipalBlockProps {
  kop: MasterKopConfig;
  title: string;
  /**
   * Governs the stamp alone; the signature shows whenever one is passed.
   */
  withImages: boolean;
  signature?: string;
}

export function PrincipalBlock({ kop, title, withImages, signature }: PrincipalBlockProps) {
  const stamp = withImages ? kop.stempelUrl : '';
  // A missing or zero scale counts as 1. A scale of 1.5 gives 64 * 1.5 = 96 pixels for both width
  // and height.
  const size = Math.round(64 * (kop.stempelScale || 1));
  // Stands in for the principal's name when that is blank, and follows the school's name: one
  // containing "madrasah" in any letter case gets the first wording.
  const unnamed = /madrasah/i.test(kop.namaSekolah) ? 'Kepala Madrasah' : 'Kepala Sekolah';
  return (
    <div className="mx-auto mt-[0.5mm] w-[120mm] break-inside-avoid text-center text-[10pt] leading-[12pt]">
      <p>Mengetahui,</p>
      <p>{title.endsWith(',') ? title : `${title},`}</p>
      {signature || stamp ? (
        <div className={SIGNED}>
          {stamp && (
            <img
              src={stamp}
              alt="Stempel Sekolah"
              className="absolute right-1/2 object-contain opacity-85 mix-blend-multiply"
              style={{ width: size, height: size }}
            />
          )}
          {signature && (
            <SmartSignatureImg src={signature} alt="TTD Kepala Sekolah" scale={kop.ttdScale || 1} />
          )}
        </div>
      ) : (
        BY_HAND
      )}
      <Name nama={kop.namaKepsek.trim() || unnamed} nip={validNipOrEmpty(kop.nipKepsek)} />
    </div>
  );
}
