import type { ReactNode } from 'react';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { A4 } from '@/core/documents/paper';
import { showTitle } from '../shared/assets';
import { dayAndTime } from '../shared/moments';
import { formatTanggalPanjang, loanUnits, registerNumber, signatureOf } from './loans';
import type { WholeLoan } from './queries';

export const RECEIPT_ID = 'bukti-peminjaman';
const PAPER = { ...A4, margin: [12, 16, 12] } as const;
const DEPARTMENT = 'BAGIAN SARANA DAN PRASARANA';

interface CetakBuktiPeminjamanProps {
  peminjaman: WholeLoan;
  school: string;
  logoUrl: string;
  masterKop: MasterKopConfig;
  printedAt: Date;
}

/** What both sides sign when a thing changes hands: one sheet. */
export function CetakBuktiPeminjaman(props: CetakBuktiPeminjamanProps) {
  const { peminjaman: loan, school, printedAt } = props;
  const asset = loan.inventaris_aset;
  const signature = signatureOf(loan);
  const rows: (false | '' | null | readonly [string, ReactNode])[] = [
    ['Nama Peminjam', <b key="nama">{loan.nama_peminjam}</b>],
    ['Status / Jabatan', showTitle(loan.role_peminjam)],
    loan.no_wa && ['No. WhatsApp', loan.no_wa],
    ['Nama Barang', loan.nama_barang],
    ['Kode Inventaris', asset?.kode_inventaris || '-'],
    ['Jumlah Pinjam', loanUnits(loan.jumlah, asset?.satuan)],
    ['Tanggal Pinjam', formatTanggalPanjang(loan.tanggal_pinjam)],
    [
      'Wajib Kembali Pada',
      <b key="kembali" className="text-[#b91c1c]">
        {formatTanggalPanjang(loan.tanggal_kembali_rencana)}
      </b>,
    ],
  ];
  return (
    <PaperView id={RECEIPT_ID} paper={PAPER}>
      <Sheet className="text-[11pt]">
        <Letterhead {...props} />
        <h1 className="mt-[7mm] text-center font-bold text-[14pt] underline underline-offset-4">
          SURAT BUKTI PEMINJAMAN
        </h1>
        <p className="mt-[1mm] text-center">Nomor Register: {registerNumber(loan.id)}</p>
        <p className="mt-[7mm] break-words text-justify">
          Yang bertanda tangan di bawah ini menerangkan bahwa telah terjadi serah terima barang inventaris
          milik {school} untuk keperluan: <b>{loan.keperluan}</b>.
        </p>
        <table className="mt-[5mm] w-full border-collapse">
          <tbody>
            {rows.map(
              row =>
                row && (
                  <tr key={row[0]} className="border-[#94a3b8] border-y align-top">
                    <th scope="row" className="w-[55mm] py-[1.6mm] text-left font-normal">
                      {row[0]}
                    </th>
                    <td className="break-words py-[1.6mm]">{row[1]}</td>
                  </tr>
                ),
            )}
          </tbody>
        </table>
        <p className="mt-[5mm] text-justify text-[9pt] italic">
          Dengan menandatangani surat ini, peminjam menyatakan bertanggung jawab penuh atas barang yang
          dipinjam. Segala kerusakan atau kehilangan yang terjadi selama masa peminjaman menjadi tanggung
          jawab peminjam untuk mengganti atau memperbaiki sesuai ketentuan yang berlaku. Peminjam wajib
          mengembalikan barang tepat pada waktu yang disepakati.
        </p>
        <div className="mt-[10mm] grid grid-cols-2 gap-[20mm] text-center">
          <Signature title="Petugas Sarpras," name={loan.nama_admin || '_'.repeat(20)} />
          <Signature title="Peminjam," name={loan.nama_peminjam ?? ''} image={signature} />
        </div>
        <p className="mt-auto pt-[5mm] text-center text-[8pt]">
          Dokumen ini dicetak dari Sistem Inventaris TaviNelo pada {dayAndTime(printedAt).join(' ')}
        </p>
      </Sheet>
    </PaperView>
  );
}

const Signature = ({ title, name, image }: { title: string; name: string; image?: string | null }) => (
  <div>
    <p>{title}</p>
    <div className="flex h-[24mm] items-center justify-center">
      {image && <img src={image} alt="Tanda tangan" className="max-h-[22mm] max-w-[55mm]" />}
    </div>
    <p className="break-words font-bold">{name}</p>
  </div>
);

function Letterhead({ masterKop: kop, school, logoUrl }: CetakBuktiPeminjamanProps) {
  if (kop.mode === 'banner' && kop.bannerUrl)
    return (
      <header className="border-black border-b-2 pb-[2mm] text-center">
        <img src={kop.bannerUrl} alt="Kop Surat" className="max-h-[120px] w-full object-contain" />
        <p className="mt-[1mm] font-bold">{DEPARTMENT}</p>
      </header>
    );
  const logo = kop.kopUrl || logoUrl;
  const address = kop.alamatSekolah || 'Alamat Institusi';
  return (
    <header className="flex items-center gap-[4mm] border-black border-b-[3px] pb-[3mm]">
      <div className="grid size-[22mm] shrink-0 place-items-center">
        {logo ? (
          <img src={logo} alt="Logo" className="max-h-full max-w-full object-contain" />
        ) : (
          <span className="grid size-[18mm] place-items-center border-2 border-black font-bold text-[24pt]">
            {school.charAt(0).toUpperCase()}
          </span>
        )}
      </div>
      <div className="min-w-0 flex-1 text-center leading-tight">
        {kop.baris1 && <p className="text-[10pt]">{kop.baris1}</p>}
        {kop.baris2 && <p className="font-semibold text-[11pt]">{kop.baris2}</p>}
        <p className="font-bold text-[15pt]">{school.toUpperCase()}</p>
        <p className="text-[9pt]">
          {address}
          {kop.teleponSekolah && ` | Telp: ${kop.teleponSekolah}`}
        </p>
        <p className="mt-[1mm] font-bold text-[10pt]">{DEPARTMENT}</p>
      </div>
      <div className="grid size-[22mm] shrink-0 place-items-center">
        {kop.kopUrl2 && (
          <img src={kop.kopUrl2} alt="Logo 2" className="max-h-full max-w-full object-contain" />
        )}
      </div>
    </header>
  );
}
