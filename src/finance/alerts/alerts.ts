import type { LedgerView } from '../cashbook/ledgerPlace';
import type { MenuId } from '../menuGuides';
import { formatRupiah } from '../shared/keuanganUtils';

/** What the school's books say about urgent matters; a figure that could not be read is missing. */
export interface AlertFacts {
  /** QRIS payments that wait for the treasurer. */
  qris?: number;
  /** Expenses that wait for approval. */
  pending?: number;
  /** Large expenses without a photo of the receipt. */
  unproven?: number;
  /** The newest cash counts that didn't match. */
  differences?: { selisih: number; waktu: string }[];
  /** What the cash book holds. */
  balance?: number;
}

/** Only then no alert is good news. */
export const isWhole = ({ qris, pending, unproven, differences, balance }: AlertFacts): boolean =>
  [qris, pending, unproven, differences, balance].every(fact => fact !== undefined);

export interface FinanceAlert {
  id: string;
  type: 'critical' | 'danger' | 'warning';
  title: string;
  message: string;
  time: string;
  targetTab: MenuId;
  /** The part of the cash book that it is about, if not the posted lines. */
  ledger?: LedgerView;
}

const THIN_BALANCE = 5_000_000;
const TAX_DAY = 10;

/** The matters that can't wait, in the order in which the panel lists them. */
export function financeAlerts(facts: AlertFacts, today: Date): FinanceAlert[] {
  const { qris = 0, pending = 0, unproven = 0, differences = [], balance } = facts;
  const alerts: FinanceAlert[] = [];
  if (qris > 0) {
    alerts.push({
      id: 'qris-waiting-1',
      type: 'warning',
      title: 'Konfirmasi QRIS Mandiri Masuk',
      message: `Terdapat ${qris} pembayaran QRIS dari Orang Tua yang menunggu verifikasi kode unik & persetujuan Bendahara.`,
      time: 'Perlu Dicek',
      targetTab: 'kasir',
    });
  }
  if (pending > 0) {
    alerts.push({
      id: 'auth-1',
      type: 'warning',
      title: 'Menunggu Otorisasi',
      message: `Terdapat ${pending} pengajuan pencairan dana yang masih menunggu persetujuan Kepala Sekolah/Unit.`,
      time: 'Hari Ini',
      targetTab: 'bku',
      ledger: 'APPROVAL',
    });
  }
  if (unproven > 0) {
    alerts.push({
      id: 'kuitansi-1',
      type: 'danger',
      title: 'Bukti Kuitansi Hilang',
      message: `URGENT: Ada ${unproven} pengeluaran di atas Rp 1.000.000 yang belum melampirkan foto nota fisik.`,
      time: 'Belum Selesai',
      targetTab: 'bku',
    });
  }
  for (const [index, { selisih, waktu }] of differences.entries()) {
    alerts.push({
      id: `fraud-${index}`,
      type: 'critical',
      title: 'Selisih Kas Terdeteksi',
      message: `URGENT: Terdapat selisih kas sebesar ${formatRupiah(Math.abs(selisih))} pada laporan tutup buku. Audit fisik sangat disarankan!`,
      time: new Date(waktu).toLocaleDateString('id-ID'),
      targetTab: 'bku',
    });
  }
  if (balance !== undefined && balance < THIN_BALANCE) {
    alerts.push({
      id: 'liq-1',
      type: 'danger',
      title: 'Peringatan Likuiditas',
      message: `KRITIS: Total saldo akhir BKU sangat menipis (Tersisa ${formatRupiah(balance)}). Segera evaluasi cashflow Anda.`,
      time: 'Saat Ini',
      targetTab: 'analytics',
    });
  }
  const left = TAX_DAY - today.getDate();
  if (left >= 0) {
    alerts.push({
      id: 'tax-1',
      type: 'danger',
      title: 'Tenggat Waktu Pajak',
      message:
        'TENGGAT WAKTU: Tanggal 10 adalah hari terakhir pelaporan & penyetoran PPh 21 Guru/Staff. Hindari denda keterlambatan!',
      time: left > 0 ? `H-${left} Hari` : 'Hari Ini',
      targetTab: 'penggajian',
    });
  }
  return alerts;
}

/** How many alerts are new since the panel was last opened. */
export const unreadAlerts = (count: number, marker: string | null): number =>
  Math.max(0, count - (Number(marker) || 0));
