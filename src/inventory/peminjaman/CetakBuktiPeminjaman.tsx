/*
 * Lays out the receipt for one loan on a single sheet: letterhead, a table of facts, the terms and
 * two signatures. It reads nothing itself; the loan, the letterhead settings and the moment of
 * printing all come in as props, so the same props give the same paper. DetailPeminjamanModal
 * renders it hidden and prints it by its element id.
 */
import type { ReactNode } from 'react';
import { Letterhead } from '@/core/documents/Letterhead';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { Signatures } from '@/core/documents/Signatures';
import { showTitle } from '../assets/assets';
import { dayAndTime } from '../moments';
import { formatTanggalPanjang, loanUnits, registerNumber, signatureOf } from './loans';
import type { WholeLoan } from './queries';

/**
 * Both the id of the rendered paper and the one that the print call is given. They have to stay
 * the same for the paper to be found.
 */
export const RECEIPT_ID = 'bukti-peminjaman';
const DEPARTMENT = 'BAGIAN SARANA DAN PRASARANA';

interface CetakBuktiPeminjamanProps {
  peminjaman: WholeLoan;
  school: string;
  logoUrl: string;
  masterKop: MasterKopConfig;
  /**
   * Passed in and not read from the clock here, as a later render would otherwise change the time
   * on the paper.
   */
  printedAt: Date;
}

/** What both sides sign when a thing changes hands: one sheet. */
export function CetakBuktiPeminjaman({
  peminjaman: loan,
  school,
  logoUrl,
  masterKop: kop,
  printedAt,
}: CetakBuktiPeminjamanProps) {
  // May be missing from the loan. The code then shows as a dash and the unit is left to loanUnits,
  // while the item's name comes from the loan itself.
  const asset = loan.inventaris_aset;
  // A falsy entry is an omitted row: an empty or null no_wa yields that value in place of a pair,
  // and the table skips it. The first element of a pair is also the row's React key, so two rows
  // must not share a label.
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
  // The school's logo stands in only when the letterhead has neither of its two pictures. With
  // kopUrl2 alone, kopUrl is left empty, so the logo doesn't appear beside it. The school name
  // passed in replaces the one from the settings, since it is spread over them.
  return (
    <PaperView id={RECEIPT_ID}>
      <Sheet className="text-[11pt]">
        <Letterhead
          of={{ ...kop, namaSekolah: school, kopUrl: kop.kopUrl || (kop.kopUrl2 ? '' : logoUrl) }}
          title="SURAT BUKTI PEMINJAMAN"
          subtitle={`<b>${DEPARTMENT}</b>\nNomor Register: ${registerNumber(loan.id)}`}
        />
        <p className="mt-[5mm] break-words text-justify">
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
        <Signatures
          of={[
            { title: 'Petugas Sarpras,', name: loan.nama_admin ?? '' },
            { title: 'Peminjam,', name: loan.nama_peminjam ?? '', image: signatureOf(loan) },
          ]}
        />
        <p className="mt-auto pt-[5mm] text-center text-[8pt]">
          Dokumen ini dicetak dari Sistem Inventaris TaviNelo pada {dayAndTime(printedAt).join(' ')}
        </p>
      </Sheet>
    </PaperView>
  );
}
