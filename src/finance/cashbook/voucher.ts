import { jsPDF } from 'jspdf';
import { isSafeUrl } from '@/core/lib/html';
import { titleOfHead } from '@/core/lib/letterhead';
import { paperDay } from '../cashier/moments';
import { dots, headPlace, POINT, rule, wrap, write } from '../documents/pdf';
import type { FinanceLetterhead } from '../shared/financeLetterhead';
import { formatRupiah } from '../shared/keuanganUtils';
import { type CashBookLine, filled, parseUraianBku } from './ledger';
import { terbilang } from './terbilang';

const PRINTED_BY = 'Dicetak oleh TaviNelo Pay - Sistem Keuangan Terpadu';
const NAMELESS = '.'.repeat(48);

const factsOf = (line: CashBookLine) => {
  const isIncome = line.masuk > 0;
  const { namaSiswa, uraian } = parseUraianBku(line);
  return {
    isIncome,
    amount: isIncome ? line.masuk : line.keluar,
    name: filled(namaSiswa) ?? NAMELESS,
    purpose: `${line.kategori} - ${uraian}`,
    date: paperDay(new Date(line.waktu)),
  };
};

const cut = (id: string, longest: number) => (id.length > longest ? `${id.slice(0, 25)}...` : id);

interface HeadSizes {
  left: number;
  first: number;
  sizes: [number, number, number];
}

/** The three lines of the letterhead; returns the height of the last. */
function letterhead(pdf: jsPDF, kop: FinanceLetterhead, { left, first, sizes }: HeadSizes): number {
  const width = pdf.internal.pageSize.getWidth();
  const align = kop.align ?? 'center';
  const x = headPlace(align, left, width);
  const place = { align, within: width - 2 * left };
  const size = (own: number, usual: number) => own || usual;
  const second = first + 1.5 + POINT * size(kop.size2, sizes[1]);
  const third = second + 1.5 + POINT * size(kop.size3, sizes[2]);
  write(pdf, kop.baris1 || '-', x, first, { size: size(kop.size1, sizes[0]), style: 'bold', ...place });
  write(pdf, kop.baris2 || '-', x, second, { size: size(kop.size2, sizes[1]), style: 'bold', ...place });
  write(pdf, kop.baris3 || '-', x, third, { size: size(kop.size3, sizes[2]), ...place });
  return third;
}

/** Under the purpose stands the box with the amount. */
const PURPOSE_LINES = 5;

/** The cash voucher of one line, on half a sheet. */
export function cashVoucher(line: CashBookLine, kop: FinanceLetterhead): jsPDF {
  const pdf = new jsPDF({ unit: 'mm', format: 'a5', compress: true });
  const { isIncome, amount, name, purpose, date } = factsOf(line);
  const head = letterhead(pdf, kop, { left: 15, first: 12, sizes: [12, 14, 8] }) + 4;
  rule(pdf, head, 10, 138, 0.5);
  rule(pdf, head + 1.5, 10, 138, 1.5);
  write(pdf, isIncome ? 'BUKTI KAS MASUK (BKM)' : 'BUKTI KAS KELUAR (BKK)', 74, head + 9, {
    size: 12,
    style: 'bold',
    align: 'center',
  });

  const plain = { size: 10 } as const;
  const top = head + 20;
  const rupiah = formatRupiah(amount);
  const facts: [label: string, value: string | string[], isBold?: boolean][] = [
    ['No. Bukti', `: ${cut(line.id_trx, 28)}`],
    ['Tanggal', `: ${date}`],
    ['Dompet / Kas', `: ${line.sumber_dana ?? '-'}`],
    [isIncome ? 'Diterima Dari' : 'Dibayarkan Kepada', `: ${name}`],
    ['Uang Sejumlah', `: ${rupiah}`, true],
    ['Untuk Keperluan', wrap(pdf, `: ${purpose}`, 85, plain, PURPOSE_LINES)],
  ];
  facts.forEach(([label, value, isBold], index) => {
    write(pdf, label, 15, top + 7 * index, plain);
    write(pdf, value, 50, top + 7 * index, { ...plain, style: isBold ? 'bold' : 'normal' });
  });
  pdf
    .setDrawColor(0)
    .setLineWidth(0.2)
    .rect(15, top + 55, 50, 12);
  write(pdf, rupiah, 40, top + 63, { size: 11, style: 'bold', align: 'center' });

  const sign = top + 80;
  const small = { size: 9, align: 'center' } as const;
  write(pdf, ['Menyetujui,', titleOfHead(kop)], 28, sign, small);
  write(pdf, kop.namaKepsek ? `(${kop.namaKepsek})` : dots(24), 28, sign + 30, small);
  write(pdf, 'Penyetor/Penerima,', 74, sign, small);
  write(pdf, dots(24), 74, sign + 30, small);
  write(pdf, 'Kasir/Bendahara,', 120, sign, small);
  write(pdf, dots(24), 120, sign + 30, small);
  write(pdf, PRINTED_BY, 74, 195, { size: 8, style: 'italic', color: [150, 150, 150], align: 'center' });
  return pdf;
}

/** The photo of a receipt as the PDF writer takes it; it reads the stored kind only slowly. */
async function readPhoto(address: string): Promise<HTMLCanvasElement> {
  if (!isSafeUrl(address, true)) throw new Error('Alamat foto tidak dapat dibuka.');
  const reply = await fetch(address);
  if (!reply.ok) throw new Error(`Foto tidak dapat diambil (${reply.status}).`);
  const picture = await createImageBitmap(await reply.blob());
  const canvas = Object.assign(document.createElement('canvas'), {
    width: picture.width,
    height: picture.height,
  });
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  return canvas;
}

/** The receipt of one line with its amount in words, and the photo of what was bought on a second page. */
export async function cashReceipt(line: CashBookLine, kop: FinanceLetterhead): Promise<jsPDF> {
  const pdf = new jsPDF({ unit: 'mm', format: 'a4', compress: true });
  const { isIncome, amount, name, purpose, date } = factsOf(line);
  const head = letterhead(pdf, kop, { left: 15, first: 15, sizes: [14, 18, 10] }) + 5;
  rule(pdf, head, 15, 195, 0.5);
  rule(pdf, head + 1.5, 15, 195, 1.5);
  const centre = { align: 'center', style: 'bold' } as const;
  const title = head + 15;
  const proof = `No. Bukti: ${cut(line.id_trx, 25)}`;
  write(pdf, 'KWITANSI / BUKTI PEMBAYARAN', 105, title, { size: 16, ...centre });
  write(pdf, proof, 105, title + 6, { size: 11, ...centre });

  const plain = { size: 12 } as const;
  const top = title + 20;
  for (const [label, y] of [
    ['Sudah terima dari', top],
    ['Uang sebesar', top + 8],
    ['Untuk pembayaran', top + 24],
  ] as const) {
    write(pdf, label, 20, y, plain);
    write(pdf, ':', 60, y, plain);
  }
  write(pdf, isIncome ? name : `${titleOfHead(kop)} / Bendahara BOS`, 65, top, { ...plain, style: 'bold' });
  pdf.setFillColor(241, 245, 249).setDrawColor(203, 213, 225).setLineWidth(0.2);
  pdf.rect(65, top + 3, 125, 12, 'FD');
  // Two lines fit; an amount of many words is written smaller.
  const words = `${terbilang(amount)} Rupiah`;
  const size =
    [11, 9, 7].find(points => wrap(pdf, words, 120, { size: points, style: 'italic' }).length < 3) ?? 7;
  const spoken = wrap(pdf, words, 120, { size, style: 'italic' });
  write(pdf, spoken, 68, top + (spoken.length > 1 ? 8 : 9), { size, style: 'italic' });
  write(
    pdf,
    [
      ...wrap(pdf, purpose, 125, plain, PURPOSE_LINES - 1),
      '(Rincian pembelanjaan / item sesuai nota terlampir)',
    ],
    65,
    top + 24,
    plain,
  );
  pdf
    .setDrawColor(0)
    .setLineWidth(0.5)
    .setFillColor(255, 255, 255)
    .rect(20, top + 53, 60, 15, 'FD');
  write(pdf, formatRupiah(amount), 50, top + 63, { size: 14, ...centre });
  const small = { size: 11, align: 'center' } as const;
  write(pdf, `${'_'.repeat(16)}, ${date}`, 145, top + 73, small);
  const sign = top + 83;
  const unsigned = dots(44);
  write(pdf, ['Mengetahui/Menyetujui', titleOfHead(kop)], 45, sign, small);
  write(pdf, kop.namaKepsek ? `(${kop.namaKepsek})` : unsigned, 45, sign + 30, small);
  write(pdf, ['Lunas Dibayar', 'Bendahara'], 105, sign, small);
  write(pdf, unsigned, 105, sign + 30, small);
  write(pdf, 'Penerima Uang', 165, sign, small);
  write(pdf, unsigned, 165, sign + 30, small);
  write(pdf, PRINTED_BY, 105, 285, { size: 9, style: 'italic', color: [150, 150, 150], align: 'center' });

  const photo = filled(line.foto_nota);
  if (photo) {
    try {
      const picture = await readPhoto(photo);
      pdf.addPage();
      write(pdf, 'LAMPIRAN BUKTI FISIK / NOTA TRANSAKSI', 105, 20, { size: 14, ...centre });
      write(pdf, proof, 105, 27, { size: 11, align: 'center' });
      // As large as the sheet allows, in its own proportions: amounts on a stretched receipt are hard to read.
      const scale = Math.min(170 / picture.width, 230 / picture.height);
      const [width, height] = [picture.width * scale, picture.height * scale];
      pdf.addImage(picture, 'JPEG', 105 - width / 2, 35, width, height, undefined, 'MEDIUM');
    } catch (error) {
      console.error('Gagal melampirkan foto nota:', error);
    }
  }
  return pdf;
}
