/*
 * Turns the cash book into the treasurer's briefing. summarise first reduces the raw rows to one
 * set of figures, which is returned as keuangan and also feeds every sentence, so text and figures
 * can't drift apart. Mood and headline start from the ordinary case and are then overwritten by a
 * deficit or, failing that, by a warning. Favourable wording goes through the coverage of the
 * books, because an empty cash book also shows a tidy row of zeros.
 */
import { coverageOf, ifRecorded, NO_RECORDS } from '@/core/lib/coverage';
import { analyse, percent } from '@/finance/shared/analytics';
import { inRupiah, showShortAmount } from '@/ui/numbers';
import type { LensBriefing, NeloFinanceSummary } from './briefing';
import type { FinanceData } from './scopedData';
import { moodOf, told } from './wording';

/** "Rp 1.25 M", "Rp 2.50 Jt", "Rp 750.000". */
const briefingMoney = (value: number) => inRupiah(showShortAmount(value));

/**
 * A single entry is enough to count as booked, since there is no known number of entries to
 * expect: no rows means 0 recorded of 1. It serves the whole year and the fee rows alike.
 */
const booked = ({ length }: FinanceData['tahun']) =>
  coverageOf({ recorded: length, expected: 1, gap: () => NO_RECORDS });

/** The figures of the finance pages: refused requests have never cost anything, waiting ones count. */
function summarise({ tahun, hari, tunggakan, tabungan, menunggu }: FinanceData) {
  // Runs over all rows of the year, while the next line applies the same analysis to today's rows
  // alone. Balances come from this one; today's result supplies only income, spending and the
  // number of entries.
  const year = analyse(tahun);
  const today = analyse(hari);
  // Starting at 0 makes an empty list of arrears add up to 0 instead of throwing.
  const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);
  // Takes the first class as it comes. The text calls it the highest debt, so the list must arrive
  // sorted by amount, largest first. An empty list gives undefined, stored as null below.
  const [top] = tunggakan;
  // Matches categories that begin with the whole word, in any case: "spp Juli" counts, "SPPD" and
  // "Dana SPP" do not. A missing category is read as empty text and drops out.
  const fees = tahun.filter(({ kategori }) => /^SPP\b/i.test(kategori ?? ''));
  // The burn rate is spending as a percentage of income: 30 million out of 40 million gives 75.
  // Without income it is set to 0, as a division would yield Infinity or NaN.
  const keuangan: NeloFinanceSummary = {
    total_kas_masuk: year.totalKasMasuk,
    total_kas_keluar: year.totalKasKeluar,
    saldo_aktif: year.saldoAktif,
    saldo_tunai: year.saldoTunai,
    saldo_bank: year.saldoBank,
    masuk_hari_ini: today.totalKasMasuk,
    keluar_hari_ini: today.totalKasKeluar,
    burn_rate: year.totalKasMasuk > 0 ? (year.totalKasKeluar * 100) / year.totalKasMasuk : 0,
    total_piutang: sum(tunggakan.map(({ nominal }) => nominal)),
    piutang_siswa_count: sum(tunggakan.map(({ siswa }) => siswa)),
    spp: booked(fees),
    top_kelas_piutang: top ? { kelas: top.kelas, total: top.nominal, count: top.siswa } : null,
    pending_approval_count: menunggu,
    total_tabungan: tabungan,
  };
  return { keuangan, todayLines: today.jumlahMasuk + today.jumlahKeluar };
}

/**
 * This many may wait without a warning: 3 pending requests pass, the fourth changes the mood.
 */
const MANY_WAITING = 3;
/**
 * Compared with "greater than" too, so arrears of exactly 20,000,000 raise no warning.
 */
const MUCH_OWED = 20_000_000;

/** The treasurer's own accountant. */
export function financeBriefing(data: FinanceData, date: string, year: string): LensBriefing {
  const { keuangan, todayLines } = summarise(data);
  const { saldo_aktif, burn_rate, masuk_hari_ini, total_piutang, total_tabungan } = keuangan;
  const { top_kelas_piutang: top, piutang_siswa_count: debtors, pending_approval_count: pending } = keuangan;
  // The names match the array by position, so both sides must be changed together. The non-null
  // marks in the scorecard rest on each name having its value here.
  const [net, cash, savings] = [saldo_aktif, keuangan.saldo_tunai, total_tabungan].map(briefingMoney);
  const [todayIn, arrears] = [masuk_hari_ini, total_piutang].map(briefingMoney);
  // Only for display; the limits below compare the unformatted burn_rate, so formatting can't move
  // a case across a limit.
  const burn = percent(burn_rate);
  // A balance of exactly zero counts as a surplus.
  const isSurplus = saldo_aktif >= 0;
  const isBooked = data.tahun.length > 0;
  // Holds the coverage that moodOf and ifRecorded work with, whereas isBooked merely picks between
  // sentences.
  const books = booked(data.tahun);
  const praise = (text: string) => ifRecorded(books, text);

  let statusMood = moodOf(false, books);
  // "(Surplus)" can be written out here because a negative balance replaces this headline below.
  // Income today comes first, then the state of the year's book.
  let headline =
    masuk_hari_ini > 0
      ? `Kas Masuk Hari Ini: ${todayIn} • Saldo Aktif ${net} (Surplus) • Burn Rate ${burn}`
      : isBooked
        ? `Posisi Kas Bersih: ${net} (Surplus) • Burn Rate ${burn} • Pembukuan Terkendali`
        : `Buku Kas ${year}: ${NO_RECORDS}`;
  // Tested before the warnings, so the graver case wins: a burn rate of 120 with 5 pending
  // requests is 'kritis', not 'perhatian'. The balance has its own test because the burn rate
  // stays 0 in a year without income.
  if (!isSurplus || burn_rate > 100) {
    statusMood = 'kritis';
    headline = `Defisit Kas: Saldo Bersih ${net} • Belanja Melampaui Kas Masuk (Burn Rate ${burn})`;
  } else if (burn_rate > 75 || pending > MANY_WAITING || total_piutang > MUCH_OWED) {
    // One reason is enough. A burn rate of 75 still passes, 76 does not, even with nothing pending
    // and no arrears.
    statusMood = 'perhatian';
    headline = `Perhatian Cashflow: Saldo ${net} • Piutang Siswa ${arrears} (${debtors} Siswa Menunggak)`;
  }
  // Upper limits are included, and each step sees only what the one before let through: 50 is the
  // first state, 80 the second, 80.5 the third. The scorecard uses the same limit of 50 for its
  // colour and wording.
  const burnState =
    burn_rate <= 50 ? 'Sangat Aman & Konservatif' : burn_rate <= 80 ? 'Optimal' : 'Waspada Tinggi';

  return {
    headline,
    statusMood,
    keuangan,
    actionItems: told(
      pending > 0 &&
        `Verifikasi ${pending} transaksi belanja berstatus pending approval sebelum dana dikeluarkan.`,
      top !== null &&
        `Prioritaskan penagihan piutang SPP Kelas ${top.kelas} (Total tertunda: ${briefingMoney(top.total)} dari ${top.count} siswa).`,
      `Lakukan rekonsiliasi kas harian: Pastikan fisik uang brankas bendahara sesuai saldo tunai sistem (${cash} dari arus kas ${year}).`,
      total_tabungan > 0 &&
        `Proteksi Saldo Tabungan: Pastikan saldo titipan siswa ${savings} terisolasi dan tidak terpakai untuk belanja operasional.`,
    ),
    sections: [
      [
        '📌 POSISI KAS & LIKUIDITAS RIIL (TUNAI vs BANK)',
        `Analisis akuntansi sekolah pada ${date}${isBooked ? ` mencatat posisi kas aktif dalam kondisi ${isSurplus ? 'Surplus Likuid' : 'Defisit'}` : ''}.`,
        `• Saldo Total Bersih: ${praise(`${net} (${isSurplus ? 'Surplus Operasional' : 'Defisit Kas'})`)}`,
        `• Kas Tunai (Brankas Fisik): ${cash} siap untuk kebutuhan operasional harian sekolah`,
        `• Saldo Rekening Bank / BOS: ${briefingMoney(keuangan.saldo_bank)} tersimpan aman di rekening resmi sekolah`,
        `• Transaksi Hari Ini: ${todayLines} transaksi (Masuk: ${todayIn} | Keluar: ${briefingMoney(keuangan.keluar_hari_ini)})`,
      ],
      [
        '📋 ARUS PENERIMAAN & RADAR PIUTANG SISWA',
        `• Akumulasi Penerimaan: ${briefingMoney(keuangan.total_kas_masuk)} telah terbukukan pada tahun buku ${year}`,
        `• Total Piutang Tertunda: ${arrears} kewajiban SPP belum diselesaikan oleh ${debtors} siswa`,
        `• Prioritas Penagihan: ${top ? `Kelas ${top.kelas} mencatat tunggakan tertinggi (${briefingMoney(top.total)}). Penagihan intensif disarankan sebelum batas ujian semester.` : ifRecorded(keuangan.spp, 'Kepatuhan pembayaran siswa sangat baik tanpa akumulasi tunggakan signifikan.')}`,
      ],
      [
        '🔍 PENGAWASAN BELANJA & KONTROL PAGU RAPBS',
        `• Total Belanja Terpakai: ${briefingMoney(keuangan.total_kas_keluar)} dicairkan resmi melalui Buku Kas Umum (BKU)`,
        `• Rasio Belanja (Burn Rate): ${praise(`${burn} dari kapasitas kas masuk (${burnState})`)}`,
        `• Verifikasi Approval: ${pending > 0 ? `Terdapat ${pending} pengeluaran yang masih menunggu verifikasi nota & approval pimpinan.` : praise('Seluruh transaksi belanja telah tuntas diverifikasi.')}`,
        `• Rekening Titipan: Saldo tabungan simpanan siswa sebesar ${savings} tercatat aman sebagai pasiva (liability).`,
      ],
      [
        '💡 REKOMENDASI AKUNTAN PRIBADI NELO AI',
        '1. Lakukan pencocokan (*cash count*) brankas fisik di akhir jam pelayanan loket untuk mencegah selisih pembukuan.',
        '2. Manfaatkan fitur penagihan broadcast WhatsApp terpadu untuk mengingatkan wali murid yang menunggak secara santun.',
        '3. Awasi realisasi mata anggaran operasional agar penyerapan belanja tetap sejalan dengan pagu RAPBS sekolah.',
      ],
    ],
    scorecardCards: [
      {
        label: 'Saldo Bersih (Net)',
        value: net!,
        sub: praise(`${isSurplus ? 'Surplus Kas' : 'Defisit'} ${year}`),
        color: 'teal',
      },
      { label: 'Kas Masuk Hari Ini', value: todayIn!, sub: `${todayLines} Transaksi`, color: 'emerald' },
      { label: 'Total Piutang SPP', value: arrears!, sub: `${debtors} Siswa`, color: 'amber' },
      {
        label: 'Burn Rate Belanja',
        value: burn,
        sub: praise(burn_rate <= 50 ? 'Sehat' : 'Waspada'),
        color: burn_rate <= 50 ? 'blue' : 'rose',
      },
    ],
  };
}
