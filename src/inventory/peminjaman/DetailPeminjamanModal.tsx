/*
 * Shows one loan in full and prints its receipt. The list hands over a short record, from which
 * the id and a first status are taken; the full record is then queried by that id and feeds both
 * the visible facts and the receipt. The receipt is rendered hidden inside the panel, so it has to
 * be there, with loan and letterhead loaded, before the print button may work.
 */
import { useQuery } from '@tanstack/react-query';
import { CircleAlert, CircleCheck, Clock, Printer } from 'lucide-react';
import { useState } from 'react';
import { useBranding } from '@/core/branding/BrandingProvider';

import { useLetterhead } from '@/core/documents/useLetterhead';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Badge, type Tone } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Facts } from '@/ui/Facts';
import { FormSection } from '@/ui/FormSection';
import { Panel } from '@/ui/Panel';
import { showTitle } from '../assets/assets';
import { CetakBuktiPeminjaman, RECEIPT_ID } from './CetakBuktiPeminjaman';
import { formatTanggalSingkat, loanTone, loanUnits, registerNumber, signatureOf } from './loans';
import { type ListedLoan, type WholeLoan, wholeLoan } from './queries';

/**
 * Tones without an entry fall back to the clock where the badge is drawn.
 */
const ICONS: Partial<Record<Tone, typeof Clock>> = { trouble: CircleAlert, good: CircleCheck };

interface DetailPeminjamanModalProps {
  peminjaman: ListedLoan;
  user: SessionUser;
  onClose: () => void;
}

/** All that is known of a loan, and its receipt for both sides. */
export function DetailPeminjamanModal({ peminjaman, user, onClose }: DetailPeminjamanModalProps) {
  const { id } = peminjaman;
  const { id_sekolah, nama_sekolah } = user;
  const query = useQuery(wholeLoan(id_sekolah, id));
  const { data: letterhead } = useLetterhead(id_sekolah);
  const { appName, logoUrl } = useBranding();
  // Starts as the time of opening, only so that the hidden receipt has a value to render; each
  // print replaces it.
  const [printedAt, setPrintedAt] = useState(() => new Date());
  // The full record wins once it has arrived, as the list's copy may be older. Until then the
  // list's status decides whether the print button appears.
  const status = query.data?.status ?? peminjaman.status;
  // A request that is still waiting or was turned down has handed nothing over, so there is
  // nothing to sign for.
  const hasReceipt = status !== 'pending' && status !== 'ditolak';
  // The button shows as soon as the status allows a receipt, but stays disabled until both reads
  // are in, because without them the receipt isn't rendered.
  const isReady = Boolean(query.data && letterhead);

  // The time is set first, so that the paper carries the moment of the press and not that of
  // opening. The print code is loaded on demand, on the first press.
  async function print() {
    setPrintedAt(new Date());
    const { hybridPrintElement } = await import('@/core/documents/hybridPrint');
    // The file name uses the id up to its first dash: "3f2a9c10-77aa" gives
    // "Bukti_Peminjaman_3f2a9c10". The key of this loan's query goes along as the last argument,
    // built by the same function as the query itself.
    await hybridPrintElement(RECEIPT_ID, `Bukti_Peminjaman_${id.split('-')[0]}`, false, [
      wholeLoan(id_sekolah, id).queryKey,
    ]);
  }

  return (
    <Panel
      open
      onClose={onClose}
      title="Detail Peminjaman"
      note={`ID: ${registerNumber(id)}`}
      footer={
        <>
          <Button onClick={onClose}>Tutup</Button>
          {hasReceipt && (
            <Button variant="primary" icon={Printer} disabled={!isReady} onClick={() => void print()}>
              Cetak Bukti
            </Button>
          )}
        </>
      }
    >
      <AsyncView query={query} errorTitle="Detail peminjaman belum bisa dimuat">
        {loan => (
          <>
            <LoanFacts loan={loan} />
            {hasReceipt && letterhead && (
              <div className="hidden">
                <CetakBuktiPeminjaman
                  peminjaman={loan}
                  school={letterhead.namaSekolah || nama_sekolah || appName || 'Sistem Inventaris'}
                  logoUrl={logoUrl}
                  masterKop={letterhead}
                  printedAt={printedAt}
                />
              </div>
            )}
          </>
        )}
      </AsyncView>
    </Panel>
  );
}

/**
 * The visible half of the panel. Optional facts are turned into false when their value is empty,
 * so their rows drop out, whereas code and dates keep their rows and leave a missing value to
 * Facts and the date formatter.
 */
function LoanFacts({ loan }: { loan: WholeLoan }) {
  const { inventaris_aset: asset, status, kondisi_saat_kembali } = loan;
  // Taken from the same function as the signature on the receipt, so screen and paper show the
  // same picture.
  const signature = signatureOf(loan);
  const tone = loanTone(status);
  return (
    <>
      <div className="mb-4 rounded-card bg-sunken px-4 py-3 text-sm">
        <Badge tone={tone} icon={ICONS[tone] ?? Clock}>
          Status: {status.toUpperCase()}
        </Badge>
        {loan.catatan_admin && (
          <p className="mt-2 whitespace-pre-line break-words">Catatan Admin: {loan.catatan_admin}</p>
        )}
      </div>
      <FormSection title="Informasi Barang" columns={1}>
        <Facts
          facts={[
            ['Nama Barang', loan.nama_barang],
            ['Jumlah', loanUnits(loan.jumlah, asset?.satuan)],
            ['Kode', asset?.kode_inventaris],
          ]}
        />
      </FormSection>
      <FormSection title="Data Peminjam" columns={1}>
        <Facts
          facts={[
            ['Nama Peminjam', loan.nama_peminjam],
            ['Peran', showTitle(loan.role_peminjam)],
            !!loan.no_wa && ['WhatsApp', loan.no_wa],
            !!signature && [
              'Tanda Tangan',
              <img key="ttd" src={signature} alt="Tanda tangan peminjam" className="max-h-20 max-w-52" />,
            ],
          ]}
        />
      </FormSection>
      <FormSection title="Jadwal & Keperluan" columns={1}>
        <Facts
          facts={[
            ['Tgl Pinjam', formatTanggalSingkat(loan.tanggal_pinjam)],
            ['Rencana Kembali', formatTanggalSingkat(loan.tanggal_kembali_rencana)],
            ['Aktual Kembali', formatTanggalSingkat(loan.tanggal_kembali_aktual)],
            ['Keperluan', loan.keperluan],
            !!kondisi_saat_kembali && ['Kondisi Saat Kembali', kondisi_saat_kembali.toUpperCase()],
          ]}
        />
      </FormSection>
      {loan.nama_admin && <p className="mt-4 text-muted text-sm">Diproses oleh {loan.nama_admin}</p>}
    </>
  );
}
