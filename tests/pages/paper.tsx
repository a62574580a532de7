/*
 * Draws one group of components at a time, picked by the query string, under a row of links to the
 * others. The choice is made once while the module loads; following a link loads the page afresh,
 * so state such as read cards or chosen files does not carry over. The printing groups pair a
 * paper view with a print call through a shared id. Sample pictures and the sample PDF are made in
 * the browser instead of being fetched.
 */
import '@/ui/theme.css';
import { jsPDF } from 'jspdf';
import { type ReactNode, StrictMode, useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { PdfView } from '@/core/documents/PdfView';
import { PrintDesk } from '@/core/documents/PrintDesk';
import { A4, ID_CARD, RECEIPT } from '@/core/documents/paper';
import { shrinkPhoto } from '@/core/lib/photos';
import { CameraView, type ScanAnswer } from '@/core/scanner/CameraView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { FileField } from '@/ui/FileField';
import { Panel } from '@/ui/Panel';
import { PhotoViewer } from '@/ui/PhotoViewer';
import { Progress } from '@/ui/Progress';
import { QrCode } from '@/ui/QrCode';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SignaturePad } from '@/ui/SignaturePad';
import { Switch } from '@/ui/Switch';
import { TextField } from '@/ui/TextField';

/**
 * Number keys become strings, so a scanned code can be looked up as it is. They are also listed in
 * ascending order whatever the order here, which fixes the order of the ID cards.
 */
const STUDENTS: Record<string, string> = {
  2627001: 'Muhammad Rizky Pratama Putra Kusumawardhana',
  2627002: 'Siti Nurhaliza',
  2627003: 'Budi Santoso',
};

/** A gate: known cards, a card that was read before, an unknown one. */
function Gate() {
  // Codes accepted so far, in order of reading. Emptying the list lets the same cards be accepted
  // again.
  const [read, setRead] = useState<string[]>([]);
  const [isTabOpen, setTabOpen] = useState(true);
  // Kept just to show whether the camera view has handed over a video element or null.
  const [video, setVideo] = useState<HTMLVideoElement | null>(null);

  // Maps a code to one of three answers. An unknown code returns before the list is touched, so
  // `read` holds known codes, and a repeat is answered with the name but not added again.
  function answer(code: string): ScanAnswer {
    const name = STUDENTS[code];
    if (!name) return { tone: 'trouble' };
    if (read.includes(code)) return { tone: 'attention', name, detail: 'Sudah ada di antrean' };
    setRead([...read, code]);
    return { tone: 'good', name, detail: `XI-IPA-1 · ${code} · 07.12`, figure: '+5 Poin' };
  }

  // The closed tab is hidden, not removed, so the camera view stays mounted and keeps its state
  // while it cannot be seen.
  return (
    <div className="mx-auto max-w-md space-y-4">
      <Switch label="Tab terbuka" checked={isTabOpen} onChange={setTabOpen} />
      <div hidden={!isTabOpen}>
        <CameraView
          hint="Arahkan Barcode / QR ID Card Siswa"
          codeLabel="Ketik NIS"
          onScan={answer}
          onVideo={setVideo}
        />
      </div>
      <output data-testid="read">{read.join(' ')}</output>
      <output data-testid="video">{video ? 'menyala' : 'mati'}</output>
      <Button onClick={() => setRead([])}>Kosongkan</Button>
    </div>
  );
}

/**
 * File fields in several states, with signature, photo viewer and QR codes. Fields with an empty
 * `onChange` are fixed examples; the proof, the loose photo and the signature are held in state.
 */
function Fields() {
  const [proof, setProof] = useState<File | null>(null);
  const [photo, setPhoto] = useState<File | null>(null);
  const [signature, setSignature] = useState<string | null>(null);
  // Index of the open photo, or null for none. Zero is the first photo, so a plain truth test
  // would take it for closed.
  const [shown, setShown] = useState<number | null>(null);
  // Drawn again on each render, but the same colour gives an equal string, so the image sources do
  // not change. The first picture also serves as the stored photo.
  const pictures = ['#0e7490', '#c2410c'].map(colour => drawing(colour));
  // The signature is reported as present or absent and its data is not printed. With no proof
  // chosen its output stays empty, as React draws nothing for null.
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Card title="File">
        <div className="space-y-4">
          <FileField
            label="Bukti izin"
            hint="Surat dokter atau foto surat orang tua"
            value={proof}
            onChange={setProof}
            largest={500_000}
            shrink={shrinkPhoto}
          />
          <output data-testid="proof">{proof && `${proof.name} ${proof.type}`}</output>
          <FileField
            label="Foto tersimpan"
            value={null}
            stored={pictures[0]}
            onRemoveStored={() => {}}
            onChange={() => {}}
          />
          <FileField
            label="Impor siswa"
            accept=".xlsx,.xls,.csv"
            value={null}
            onChange={() => {}}
            busy={<Progress label="Mengimpor siswa" value={36} figure="36 dari 100" />}
          />
          <FileField label="Dikunci" error="Lampirkan bukti." disabled value={null} onChange={() => {}} />
          <div className="flex items-end gap-3">
            <FileField
              square
              aria-label="Foto barang"
              accept="image/*"
              className="w-18"
              value={photo}
              onChange={setPhoto}
            />
            <TextField label="Nama barang" className="flex-1" defaultValue="Proyektor aula" />
          </div>
        </div>
      </Card>
      <Card title="Tanda tangan">
        <SignaturePad label="Tanda tangan peminjam" required onChange={setSignature} />
        <output data-testid="signature">{signature ? 'ada' : 'kosong'}</output>
      </Card>
      <Card title="Foto">
        <Button onClick={() => setShown(0)}>Lihat Surat / Bukti Foto</Button>
        <PhotoViewer
          photos={pictures.map((src, index) => ({ src, title: `Surat dokter, lembar ${index + 1}` }))}
          at={shown}
          onMove={setShown}
        />
      </Card>
      <Card title="Kode QR">
        <div className="flex items-end gap-4">
          <QrCode text="2627001" label="NIS 2627001" margin={0} className="size-8" />
          <QrCode text="https://sekolah.test/gate?id=9f2c" label="Slip izin" className="size-40" />
        </div>
      </Card>
    </div>
  );
}

/** A photographed letter, drawn. */
function drawing(colour: string): string {
  // Twelve grey bars stand for lines of writing, 34 units apart from 140 down to 514. Their widths
  // run 440, 390, 340, 290 and then start over, like uneven line ends.
  const text = Array.from(
    { length: 12 },
    (_, line) =>
      `<rect x="60" y="${140 + line * 34}" width="${440 - (line % 4) * 50}" height="9" fill="#94a3b8"/>`,
  );
  // The encoding is required: the colours contain `#`, which in a data address would begin the
  // fragment and cut the drawing off. The `xmlns` is needed too, since an SVG loaded as an image
  // is parsed as XML.
  return `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="800"><rect width="600" height="800" fill="#fff"/><rect x="60" y="60" width="260" height="28" fill="${colour}"/>${text.join('')}</svg>`,
  )}`;
}

/**
 * One sheet whose length is set by `rows`. Marks run from 75 to 94 and begin again at row 21.
 */
function ReportCard({ rows }: { rows: number }) {
  return (
    <Sheet className="font-serif">
      <h2 className="text-center font-bold text-[12pt]">LAPORAN HASIL BELAJAR</h2>
      <table className="mt-3 w-full table-fixed border-collapse [&_td]:border [&_td]:border-black [&_td]:px-1.5 [&_td]:py-1">
        <tbody>
          {Array.from({ length: rows }, (_, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change their order
            <tr key={row}>
              <td className="w-[8mm] text-center">{row + 1}</td>
              <td>Mata Pelajaran {row + 1}</td>
              <td className="w-[18mm] text-center">{75 + (row % 20)}</td>
              <td className="w-[80mm]">Menunjukkan penguasaan yang baik dan perlu terus berlatih.</td>
            </tr>
          ))}
        </tbody>
      </table>
      <div className="mt-auto flex items-end justify-between pt-4">
        <span>Wali Kelas</span>
        <QrCode
          text="https://sekolah.test/validasi/1"
          label="Kode validasi"
          margin={0}
          className="size-[18mm]"
        />
      </div>
    </Sheet>
  );
}

/**
 * Switching the kind changes the middle card alone, between 40 and 16 rows, so a long table stands
 * between two shorter ones.
 */
function Reports() {
  const [kind, setKind] = useState<'PTS' | 'Akhir'>('PTS');
  // The id given to `PaperView` and the first argument of `hybridPrintElement` must stay the same
  // word, here 'rapor'; the receipt and ID card groups follow the same rule.
  return (
    <PrintDesk
      first={
        <SegmentedControl wide label="Rapor" options={['PTS', 'Akhir']} value={kind} onChange={setKind} />
      }
      choices={
        <>
          <TextField label="Titimangsa" defaultValue="Sleman, 18 Desember 2026" />
          <Switch label="Tabel Ekskul" checked onChange={() => {}} />
        </>
      }
      action="Cetak Dokumen Rapor"
      onPrint={() => hybridPrintElement('rapor', 'Rapor')}
    >
      <PaperView id="rapor" paper={A4}>
        <ReportCard rows={12} />
        <ReportCard rows={kind === 'PTS' ? 40 : 16} />
        <ReportCard rows={8} />
      </PaperView>
    </PrintDesk>
  );
}

/** The same over a page, as a dashboard opens it. */
function ReportsPanel() {
  // `open` is fixed and `onClose` does nothing, so the panel stays up. The note's count of three
  // matches the three cards in `Reports`.
  return (
    <Panel open size="full" title="Cetak E-Raport (MERDEKA)" note="Cetak Massal (3 Siswa)" onClose={() => {}}>
      <Reports />
    </Panel>
  );
}

/**
 * A receipt on its own paper size, with fixed text throughout.
 */
function Receipt() {
  // The total is written out, not added up: three lines of 150.000 make 450.000, so another line
  // means changing it by hand. The treasurer's block is hidden on screen and appears in print
  // alone.
  return (
    <PrintDesk action="Cetak Struk" onPrint={() => hybridPrintElement('struk', 'Kwitansi')}>
      <PaperView id="struk" paper={RECEIPT}>
        <Sheet className="text-[9pt]">
          <p className="text-center font-bold text-[12pt]">SMA Nusantara</p>
          {['SPP Juli', 'SPP Agustus', 'Seragam'].map(line => (
            <p key={line} className="flex justify-between border-black border-b border-dashed py-1">
              <span>{line}</span>
              <span>Rp 150.000</span>
            </p>
          ))}
          <p className="mt-2 flex justify-between font-bold text-[12pt]">
            <span>Total</span>
            <span>Rp 450.000</span>
          </p>
          <p className="mt-6 hidden text-center print:block">
            Bendahara
            <br />
            <br />
            <br />
            Dewi Lestari
          </p>
        </Sheet>
      </PaperView>
    </PrintDesk>
  );
}

/**
 * Two sheets per student, front and back, which makes six for the three students.
 */
function Cards() {
  // The key joins number and side, as in `2627001depan`, because the number alone would occur
  // twice. Both sides carry the QR code, while the name appears on the front and a heading for the
  // terms on the back.
  return (
    <PrintDesk action="CETAK ID CARD" onPrint={() => hybridPrintElement('kartu', 'Cetak ID Card')}>
      <PaperView id="kartu" paper={ID_CARD} wraps>
        {Object.entries(STUDENTS).flatMap(([nis, name]) =>
          ['depan', 'belakang'].map(side => (
            <Sheet key={nis + side} className="overflow-hidden rounded-[8px]">
              <p className="bg-info p-4 text-center font-bold text-white">SMA NUSANTARA</p>
              <p className="truncate p-3 text-center font-bold uppercase">
                {side === 'depan' ? name : 'Ketentuan'}
              </p>
              <QrCode text={nis} label={`NIS ${nis}`} margin={0} className="mx-auto mt-auto mb-4 size-16" />
            </Sheet>
          )),
        )}
      </PaperView>
    </PrintDesk>
  );
}

/**
 * Builds a three-page PDF in memory, so the viewer has a real file to open.
 */
function letter(): Blob {
  // Default settings apply, which in jsPDF means A4 upright with positions in millimetres.
  const pdf = new jsPDF();
  // A new document already has its first page, so pages are added from the second on; adding one
  // for page 1 as well would leave a blank sheet in front.
  for (const page of [1, 2, 3]) {
    if (page > 1) pdf.addPage();
    pdf.text(`Surat Keterangan, halaman ${page}`, 20, 30);
  }
  // A Blob, as opposed to the address string that the second viewer in `Pdf` gets.
  return pdf.output('blob');
}

function Pdf() {
  // Null on the first render, so the first viewer is left out until the effect has made the file.
  const [file, setFile] = useState<Blob | null>(null);
  // Made in an effect with no dependencies so that the Blob keeps its identity between renders;
  // building it in the body would hand the viewer a new file each time. The setter returns
  // undefined, so the effect has no cleanup.
  useEffect(() => setFile(letter()), []);
  return (
    <div className="grid gap-4 lg:grid-cols-2">
      {file && <PdfView file={file} name="Surat Keterangan.pdf" />}
      <PdfView file="/tidak-ada.pdf" name="Bukti Kas BKK-2027-0001 dengan nama yang panjang.pdf" />
    </div>
  );
}

/**
 * A key is both the link text and the whole query string after the question mark. The match is
 * exact, so `?rapor` finds its group, while no query, an unknown word or `?rapor=1` falls back to
 * `Gate`.
 */
const PIECES: Record<string, () => ReactNode> = {
  kamera: Gate,
  isian: Fields,
  rapor: Reports,
  panel: ReportsPanel,
  struk: Receipt,
  kartu: Cards,
  pdf: Pdf,
};

/** The pieces for camera, paper and files, one group at a time: `?kamera`, `?rapor`, … */
const Piece = PIECES[location.search.slice(1)] ?? Gate;
// The links are ordinary addresses without a click handler, and following one runs the module
// again, which is how a new `Piece` gets chosen.
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <main className="mx-auto max-w-308 p-4">
      <nav className="mb-4 flex flex-wrap gap-3 text-accent-strong text-sm">
        {Object.keys(PIECES).map(name => (
          <a key={name} href={`?${name}`}>
            {name}
          </a>
        ))}
      </nav>
      <Piece />
    </main>
  </StrictMode>,
);
