/*
 * Shows a fixed help panel that explains the app's own printed sheets, read by QR code, and sheets
 * from elsewhere, read by a calibrated grid. It keeps no state: the parent decides through `open`
 * whether the panel is there.
 */
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';

/** Tells the two kinds of sheets apart. */
export function ModeInfo({ open, onClose }: { open: boolean; onClose: () => void }) {
  // The footer button and the panel's own way of closing share `onClose`, so the parent has a
  // single place to react and cannot tell them apart. The texts are plain JSX, where a line break
  // next to a tag or expression leaves no space; the explicit `{' '}` keeps the words before a
  // bold name from running into it when the line is wrapped there.
  return (
    <Panel
      open={open}
      onClose={onClose}
      title="Dual Fungsi Mesin Scanner LJK"
      note="100% Pure Local OMR • Tanpa Foto Manual & Tanpa Kuota AI"
      footer={
        <Button variant="primary" onClick={onClose}>
          Mengerti & Tutup
        </Button>
      }
    >
      <div className="space-y-5 text-sm">
        <section>
          <Badge tone="good">Fungsi 1 • Full Otomatis</Badge>
          <h3 className="mt-2 text-base">LJK Standar Aplikasi (Auto-QR & 4 Titik Sudut)</h3>
          <p className="mt-1 text-muted">
            Cetak langsung dari tombol <b className="text-ink">Cetak Lembar LJK</b> (lengkap Kop Sekolah,
            Nama/NIS/Kelas, 4 titik patokan sudut, & QR unik per siswa). Saat diarahkan ke kamera, mesin
            otomatis membaca QR & jawaban lalu langsung menyimpan nilai ke siswa yang bersangkutan.
          </p>
        </section>
        <section>
          <Badge tone="info">Fungsi 2 • Universal LJK Luar</Badge>
          <h3 className="mt-2 text-base">LJK Eksternal / Cetakan Luar (Universal Grid OMR)</h3>
          <p className="mt-1 text-muted">
            Tetap bisa memindai LJK buatan sendiri dari Word, Excel, Canva, maupun percetakan luar. Pindahkan
            mode ke <b className="text-ink">LJK Eksternal</b> saat scan, sesuaikan kolom/baris di{' '}
            <b className="text-ink">Kalibrasi Grid</b>, gunakan antrean urut absen siswa, lalu arahkan kamera
            ke area bulatan jawaban.
          </p>
        </section>
        <Notice>
          <b>Catatan Cepat:</b> Tidak perlu memotret manual — kamera memindai frame secara real-time di
          perangkat guru (offline-ready, 0 biaya API AI), dan hasil scan otomatis dapat disinkronkan ke Buku
          Nilai.
        </Notice>
      </div>
    </Panel>
  );
}
