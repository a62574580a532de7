/*
 * Previews the report sheet in a wide panel, as a single paper, as both formats side by side, or
 * as a table of their differences. View and template belong to the parent: the controls report a
 * choice and the new value comes back as a prop. Papers are drawn by calling the sheet function
 * with a template, so the same function serves the single view and the comparison. Printing is
 * left to the parent as well, and the dialog keeps no state of its own.
 */
import { Printer } from 'lucide-react';
import type { ReactNode } from 'react';
import { PaperView } from '@/core/documents/PaperView';
import { Button } from '@/ui/Button';
import { Panel } from '@/ui/Panel';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { P5_SCALE, PPRA_SCALE } from './rules/reference';
import { TEMPLATES, type Template } from './rules/templates';

/**
 * Each value has an entry in VIEWS and a branch in the body of the dialog; a new one needs both,
 * or it cannot be chosen or shows nothing below the controls.
 */
export type PreviewView = 'preview' | 'compare' | 'table';

/**
 * Without the const assertion the values would widen to string and no longer fit PreviewView.
 */
const VIEWS = [
  { value: 'preview', label: 'Lembar A4' },
  { value: 'compare', label: 'Komparasi Berdampingan' },
  { value: 'table', label: 'Regulasi' },
] as const;

/**
 * Offered only beside the single paper. The comparison has its own button at each format, and the
 * table shows both formats whatever is chosen.
 */
const FORMS = [
  { value: 'dinas', label: `${TEMPLATES.dinas.icon} Dinas Kemendikbud` },
  { value: 'kemenag', label: `${TEMPLATES.kemenag.icon} Kemenag Madrasah` },
] as const;

/**
 * Heading first, then the line on signature and matrices. The comparison reads them by position,
 * so the order within each pair matters.
 */
const COLUMNS = {
  dinas: ['Format Kemendikbud (Dinas)', 'TTD: Kepala Sekolah • Matriks Checklist 6 Dimensi Pancasila'],
  kemenag: ['Format Kementerian Agama (Kemenag)', 'TTD: Kepala Madrasah • 2 Bagian Matriks: P5 + Nilai PPRA'],
} as const;

interface PreviewDialogProps {
  view: PreviewView;
  onView: (view: PreviewView) => void;
  /**
   * The format in force: the title, the footer and the single paper follow it. The comparison
   * draws both formats regardless and uses this only to mark the active one.
   */
  template: Template;
  /**
   * Called from the format control and from the button of the column that is not active, so
   * choosing a format in the comparison changes the one in force.
   */
  onTemplate: (template: Template) => void;
  /**
   * Shown as text above the paper and in the footer. The sheet function receives only the
   * template, so nothing in this dialog ties the name to what the paper says.
   */
  signer: string;
  /** Whose sheet is shown, and of which period. */
  about: string | undefined;
  /** Draws the first sheet; absent while there is none. */
  sheet: ((template: Template) => ReactNode) | undefined;
  /**
   * Puts the print button in its busy state; closing the dialog stays possible meanwhile.
   */
  isPrinting: boolean;
  /**
   * Takes no argument, so the parent decides what is printed. The button is there in all three
   * views and depends on a sheet being present, not on the view.
   */
  onPrint: () => void;
  onClose: () => void;
}

/**
 * Without a sheet both paper views stay empty below the controls and printing is disabled, while
 * the table of differences still works, as it needs no student.
 */
export function PreviewDialog({
  view,
  onView,
  template,
  onTemplate,
  signer,
  about,
  sheet,
  isPrinting,
  onPrint,
  onClose,
}: PreviewDialogProps) {
  // The papers get different ids, because the comparison has two of them in the document at once:
  // pratinjau-p5-dinas and pratinjau-p5-kemenag, next to pratinjau-p5 for the single one.
  return (
    <Panel
      open
      size="xl"
      onClose={onClose}
      title={`Pratinjau Lembar Rapor ${TEMPLATES[template].name}`}
      note={about}
      footer={
        <>
          <p className="mr-auto self-center text-muted text-sm max-sm:hidden">
            Format Aktif:{' '}
            <b className="text-ink">
              {template === 'dinas' ? 'Dinas' : 'Kemenag'} ({signer})
            </b>
          </p>
          <Button onClick={onClose}>Tutup</Button>
          <Button variant="primary" icon={Printer} disabled={!sheet} busy={isPrinting} onClick={onPrint}>
            Cetak Sekarang
          </Button>
        </>
      }
    >
      <div className="mb-4 flex flex-wrap items-center gap-x-5 gap-y-2 text-sm">
        <SegmentedControl
          label="Tampilan"
          className="min-w-0"
          options={VIEWS}
          value={view}
          onChange={onView}
        />
        {view === 'preview' && (
          <SegmentedControl
            label="Pilihan Format Dokumen:"
            className="min-w-0"
            options={FORMS}
            value={template}
            onChange={onTemplate}
          />
        )}
        <span className="text-muted">
          Penandatangan: <b className="text-ink">{signer}</b>
        </span>
      </div>
      {view === 'preview' && sheet && <PaperView id="pratinjau-p5">{sheet(template)}</PaperView>}
      {view === 'compare' && sheet && (
        <>
          <h3 className="text-base">Komparasi Langsung Lembar Raport A4 (Dinas vs Kemenag)</h3>
          <p className="mb-4 max-w-3xl text-muted text-sm">
            Perhatikan perbedaan nyata: Format <b>Kemenag</b> memuat{' '}
            <b>Nilai Profil Pelajar Rahmatan Lil 'Alamin (PPRA)</b> khas madrasah dalam matriks checklist
            terpisah, skala capaian KMA 347, dan TTD <b>Kepala Madrasah</b>.
          </p>
          <div className="grid gap-6 lg:grid-cols-2">
            {(['dinas', 'kemenag'] as const).map(form => (
              <section key={form} className="min-w-0">
                <div className="mb-3 flex items-center gap-3">
                  <div className="min-w-0 flex-1">
                    <h4 className="text-sm">{COLUMNS[form][0]}</h4>
                    <p className="text-muted text-xs">{COLUMNS[form][1]}</p>
                  </div>
                  {form === template ? (
                    <span className="font-medium text-accent-strong text-sm">Aktif Digunakan</span>
                  ) : (
                    <Button size="sm" onClick={() => onTemplate(form)}>
                      Terapkan Format Ini
                    </Button>
                  )}
                </div>
                <PaperView id={`pratinjau-p5-${form}`}>{sheet(form)}</PaperView>
              </section>
            ))}
          </div>
        </>
      )}
      {view === 'table' && <Differences />}
    </Panel>
  );
}

/**
 * Writes a scale as a line such as A (x) • B (y): the dot goes before each entry but the first, so
 * none is left over at the end. Codes serve as keys and must differ within a scale. It has to
 * stand above DIFFERENCES, which calls it while the module loads, when a later const would not be
 * initialised yet.
 */
const codes = (scale: readonly { code: string; name: string }[]) =>
  scale.map(({ code, name }, at) => (
    <span key={code}>
      {at > 0 && ' • '}
      <b>{code}</b> ({name})
    </span>
  ));

/**
 * Each row holds the part of the document, then the cell for dinas, then the one for kemenag, in
 * the order of the table's columns. The part is also the key of the row, so no two rows may share
 * one. The cells are built once on load, which works because they depend on constants alone; the
 * titles come from TEMPLATES and follow a change made there.
 */
const DIFFERENCES: readonly (readonly [part: string, dinas: ReactNode, kemenag: ReactNode])[] = [
  ['Judul Resmi Lembar Rapor', TEMPLATES.dinas.title, TEMPLATES.kemenag.title],
  [
    'Dasar Regulasi Kurikulum',
    'Panduan BSKAP Kemendikbudristek No. 009/H/KR/2022',
    'Keputusan Menteri Agama (KMA) No. 347 Tahun 2022',
  ],
  [
    'Struktur Asesmen Projek',
    <span key="dinas">
      <b>1 Matriks Checklist:</b> 6 Dimensi Profil Pelajar Pancasila (Beriman, Kebinekaan, Gotong Royong,
      Mandiri, Kritis, Kreatif).
    </span>,
    <span key="kemenag">
      <b>2 Matriks Checklist Terpisah:</b>
      <br />
      1. Matriks Dimensi Profil Pelajar Pancasila (P5)
      <br />
      2. <b>Matriks Nilai Rahmatan Lil 'Alamin (PPRA)</b>:{' '}
      <i>Ta'addub, Qudwah, Muwathanah, Tawassuth, Tawazun, I'tidal, Musawah, Syura, Tasamuh, Tathawwur</i>.
    </span>,
  ],
  [
    'Format Penilaian Matriks',
    <span key="dinas">
      Kolom Checklist 4 Kategori:
      <br />
      {codes(P5_SCALE)}
    </span>,
    <span key="kemenag">
      Kolom Checklist Khusus PPRA (KMA 347):
      <br />
      {codes(PPRA_SCALE)}
    </span>,
  ],
  [
    'Catatan Proses Guru',
    'Catatan Proses Perkembangan Karakter P5',
    "Catatan Proses Perkembangan Karakter P5 & Internalisasi Nilai Rahmatan Lil 'Alamin (PPRA)",
  ],
  ['Nomenklatur Pimpinan (TTD)', 'Kepala Sekolah,', 'Kepala Madrasah,'],
  [
    'Kop Surat & Logo Instansi',
    'Logo Pemda / Dinas Pendidikan Kabupaten/Provinsi',
    'Logo Kementerian Agama RI (Ikhlas Beramal) / Yayasan Madrasah',
  ],
];

/**
 * Takes no props, since the comparison is the same for each student and period. The table keeps a
 * minimum width and scrolls sideways within its own box, so a narrow screen does not squeeze the
 * three columns.
 */
function Differences() {
  return (
    <div className="overflow-x-auto">
      <table className="w-full min-w-160 text-left text-sm">
        <thead>
          <tr className="*:border-line *:border-b *:px-3 *:py-2 *:font-semibold">
            <th className="w-44">Komponen Dokumen</th>
            <th>{TEMPLATES.dinas.icon} Template Dinas (Kemendikbud)</th>
            <th>{TEMPLATES.kemenag.icon} Template Kemenag (Madrasah)</th>
          </tr>
        </thead>
        <tbody>
          {DIFFERENCES.map(([part, dinas, kemenag]) => (
            <tr key={part} className="*:border-line *:border-b *:px-3 *:py-2 *:align-top">
              <th scope="row" className="font-medium">
                {part}
              </th>
              <td>{dinas}</td>
              <td>{kemenag}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
