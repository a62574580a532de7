/*
 * Draws two PDF papers for one cash book line: a voucher on A5 and a receipt that can carry a
 * photo on a second page. Both take direction, amount, name, purpose and date from factsOf, so the
 * two papers agree about the same line. The letterhead comes first, because it returns the height
 * from which every later position is counted. Each function resolves to the finished jsPDF object
 * and leaves saving or showing it to the caller.
 */
import type { jsPDF } from 'jspdf';
import { headSignature } from '@/core/documents/masterKopHtml';
import { PAGE_MARGIN } from '@/core/documents/paper';
import {
  box,
  drawLetterhead,
  drawSignatures,
  GREY,
  INK,
  newPdf,
  pageEdges,
  readPicture,
  wrap,
  write,
} from '@/core/documents/pdfPaper';
import { isSafeUrl } from '@/core/lib/html';
import { type MasterKopConfig, titleOfHead } from '@/core/lib/letterhead';
import { paperDay } from '../cashier/moments';
import { formatRupiah } from '../shared/keuanganUtils';
import { type CashBookLine, filled, parseUraianBku } from './ledger';
import { terbilang } from './terbilang';

const PRINTED_BY = 'Dicetak oleh TaviNelo Pay - Sistem Keuangan Terpadu';
const PRINTED_LOOK = { size: 8, style: 'italic', color: GREY, align: 'center' } as const;
/**
 * Takes the place of a missing name, so that the paper shows a dotted line of 48 points instead of
 * a gap.
 */
const NAMELESS = '.'.repeat(48);

/**
 * The direction hangs on masuk alone: above zero the line is income, otherwise it is an expense
 * and keluar is the amount. With masuk 0 and keluar 40000 the result is an expense of 40000; if
 * both were filled, masuk would win.
 */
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

/**
 * The limit only decides whether to cut; what remains is 25 characters and three dots, 28 in all.
 * With a limit of 28, an id of 28 characters stays whole and one of 30 is shortened.
 */
const cut = (id: string, longest: number) => (id.length > longest ? `${id.slice(0, 25)}...` : id);

/** Under the purpose stands the box with the amount. */
const PURPOSE_LINES = 5;

/** The cash voucher of one line, on half a sheet. */
export async function cashVoucher(line: CashBookLine, kop: MasterKopConfig): Promise<jsPDF> {
  const pdf = newPdf({ format: 'a5' });
  const { left, right, middle, bottom } = pageEdges(pdf);
  const { isIncome, amount, name, purpose, date } = factsOf(line);
  const head = await drawLetterhead(pdf, kop, isIncome ? 'BUKTI KAS MASUK (BKM)' : 'BUKTI KAS KELUAR (BKK)');

  const plain = { size: 10 } as const;
  const top = head + 7;
  const values = left + 36;
  const rupiah = formatRupiah(amount);
  const facts: [label: string, value: string | string[], isBold?: boolean][] = [
    ['No. Bukti', `: ${cut(line.id_trx, 28)}`],
    ['Tanggal', `: ${date}`],
    ['Dompet / Kas', `: ${line.sumber_dana ?? '-'}`],
    [isIncome ? 'Diterima Dari' : 'Dibayarkan Kepada', `: ${name}`],
    ['Uang Sejumlah', `: ${rupiah}`, true],
    ['Untuk Keperluan', wrap(pdf, `: ${purpose}`, right - values, plain, PURPOSE_LINES)],
  ];
  // Rows stand 7 units apart, so the sixth, the purpose, begins at top + 35. The amount box begins
  // at top + 55, which is why the purpose is wrapped to a fixed number of lines and must stay
  // last.
  facts.forEach(([label, value, isBold], index) => {
    write(pdf, label, left, top + 7 * index, plain);
    write(pdf, value, values, top + 7 * index, {
      ...plain,
      style: isBold ? 'bold' : 'normal',
      within: right - values,
    });
  });
  // The text is centred at half the box width, and 46 of the 50 units leave a margin of 2 on both
  // sides. The box ends at top + 67, exactly where the signatures begin.
  box(pdf, [left, top + 55, 50, 12], { edge: INK });
  write(pdf, rupiah, left + 25, top + 63, { size: 11, style: 'bold', align: 'center', within: 46 });
  drawSignatures(
    pdf,
    [
      headSignature(kop, `Menyetujui,\n${titleOfHead(kop)}`),
      { title: 'Penyetor/Penerima,' },
      { title: 'Kasir/Bendahara,' },
    ],
    top + 67,
  );
  write(pdf, PRINTED_BY, middle, bottom, PRINTED_LOOK);
  return pdf;
}

const PHOTO_SIDE = 2400;

/** The receipt of one line with its amount in words, and the photo of what was bought on a second page. */
export async function cashReceipt(line: CashBookLine, kop: MasterKopConfig): Promise<jsPDF> {
  const pdf = newPdf();
  const { left, right, middle, bottom } = pageEdges(pdf);
  const { isIncome, amount, name, purpose, date } = factsOf(line);
  const proof = `No. Bukti: ${cut(line.id_trx, 25)}`;
  const title = await drawLetterhead(pdf, kop, 'KWITANSI / BUKTI PEMBAYARAN');
  write(pdf, proof, middle, title + 3, { size: 11, style: 'bold', align: 'center' });

  const plain = { size: 12 } as const;
  const top = title + 16;
  const values = left + 45;
  const room = right - values;
  for (const [label, y] of [
    ['Sudah terima dari', top],
    ['Uang sebesar', top + 8],
    ['Untuk pembayaran', top + 24],
  ] as const) {
    write(pdf, label, left, y, plain);
    write(pdf, ':', values - 4, y, plain);
  }
  // For income the payer is the name from the line; for an expense the school itself pays, so the
  // title of its head is printed and the name is not used.
  write(pdf, isIncome ? name : `${titleOfHead(kop)} / Bendahara BOS`, values, top, {
    ...plain,
    style: 'bold',
    within: room,
  });
  box(pdf, [values, top + 3, room, 12], { fill: [241, 245, 249] });
  // Two lines fit; an amount of many words is written smaller.
  const words = `${terbilang(amount)} Rupiah`;
  // Tries the sizes from large to small and takes the first that needs fewer than three lines.
  // Words that fill three lines at 11 but two at 9 are written at 9; when none fits, 7 is used.
  const size =
    [11, 9, 7].find(points => wrap(pdf, words, room - 5, { size: points, style: 'italic' }).length < 3) ?? 7;
  const spoken = wrap(pdf, words, room - 5, { size, style: 'italic' });
  // The box spans top + 3 to top + 15. One line stands at top + 10, while two start higher, at top
  // + 8, to stay centred.
  write(pdf, spoken, values + 3, top + (spoken.length > 1 ? 8 : 10), { size, style: 'italic' });
  // One line fewer than PURPOSE_LINES is left for the purpose, because the fixed remark below it
  // takes the fifth.
  write(
    pdf,
    [
      ...wrap(pdf, purpose, room, plain, PURPOSE_LINES - 1),
      '(Rincian pembelanjaan / item sesuai nota terlampir)',
    ],
    values,
    top + 24,
    plain,
  );
  box(pdf, [left, top + 53, 60, 15], { edge: INK, line: 0.5 });
  write(pdf, formatRupiah(amount), left + 30, top + 63, {
    size: 14,
    style: 'bold',
    align: 'center',
    within: 56,
  });
  drawSignatures(
    pdf,
    [
      headSignature(kop, `\nMengetahui/Menyetujui\n${titleOfHead(kop)}`),
      { title: '\nLunas Dibayar\nBendahara' },
      { title: `${'_'.repeat(16)}, ${date}\nPenerima Uang` },
    ],
    top + 68,
  );
  // Must come before addPage: jsPDF draws on the current page, so later this footer would land on
  // the photo's sheet.
  write(pdf, PRINTED_BY, middle, bottom, PRINTED_LOOK);

  const photo = filled(line.foto_nota);
  if (photo) {
    try {
      if (!isSafeUrl(photo, true)) throw new Error('Alamat foto tidak dapat dibuka.');
      // The page is added after the picture has been read. A refused or unreadable photo therefore
      // jumps to the catch without leaving an empty sheet, and the receipt is still returned.
      const picture = await readPicture(photo, PHOTO_SIDE);
      pdf.addPage();
      const head = PAGE_MARGIN + 6;
      write(pdf, 'LAMPIRAN BUKTI FISIK / NOTA TRANSAKSI', middle, head, {
        size: 14,
        style: 'bold',
        align: 'center',
      });
      write(pdf, proof, middle, head + 7, { size: 11, align: 'center' });
      // As large as the sheet allows, in its own proportions: amounts on a stretched receipt are hard to read.
      const [from, most] = [head + 12, right - left];
      // The tighter side decides. A picture of 1000 by 2000 in a room of 180 by 240 gives
      // min(0.18, 0.12), so it is drawn 120 by 240. Small pictures are enlarged too.
      const scale = Math.min(most / picture.width, (bottom - from) / picture.height);
      const [width, height] = [picture.width * scale, picture.height * scale];
      // The undefined skips jsPDF's alias argument, so that 'MEDIUM' arrives as the compression.
      pdf.addImage(picture, 'JPEG', middle - width / 2, from, width, height, undefined, 'MEDIUM');
    } catch (error) {
      console.error('Gagal melampirkan foto nota:', error);
    }
  }
  return pdf;
}
