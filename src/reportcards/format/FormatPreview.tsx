/*
 * Draws a sample report card from the settings it is given, without any state of its own. The tab
 * decides between the mid-term and the final card, and that card's own format between the short
 * and the standard table. previewRows supplies subjects already ordered and graded; here only the
 * columns to show are picked. Heads and cells are chosen separately from the same two flags, so a
 * change to one needs the matching change to the other.
 */
import { describeBobot } from '@/grades/shared/bobotUtils';
import { Badge } from '@/ui/Badge';
import { SegmentedControl } from '@/ui/SegmentedControl';
import type { PtsConfig } from '../rules/ptsConfig';
import type { Scope } from '../rules/readiness';
import { previewRows } from './preview';

const TABS = [
  { value: 'PTS', label: 'PTS' },
  { value: 'SEMESTER', label: 'PAS / Akhir' },
] as const;

/**
 * Keyed by the values of sumberNilai, so a new source needs its label here. Shown for the mid-term
 * card only; the final card names the semester weights instead.
 */
const SOURCES = { pts_murni: 'PTS Murni', rata_rata: 'Rata-rata', bobot: 'Bobot Sekolah' };
/**
 * Stands at the head of the sheet and, in capitals, at its foot.
 */
const STUDENT = 'Ahmad Fauzan';
/** Long tables would push the sheet's foot out of sight. */
const LONG_ROWS = 6;

interface FormatPreviewProps {
  config: PtsConfig;
  bobotConfig: unknown;
  kurikulum: string;
  tab: Scope;
  onTab: (tab: Scope) => void;
}

/** What the choices do to a report card, on a sheet of a student who doesn't exist. */
export function FormatPreview({ config, bobotConfig, kurikulum, tab, onTab }: FormatPreviewProps) {
  const isMid = tab === 'PTS';
  // Each card has its own format: with format 'ringkas' and formatSemester 'standar' the table has
  // four short columns on the PTS tab and the standard ones on the other.
  const isShort = (isMid ? config.format : config.formatSemester) === 'ringkas';
  // Rows carry the figures of both cards, so switching the tab only reads other fields. The
  // curriculum counts as well: without school weights IPAS ends at 84 under MERDEKA and at 83
  // under K13.
  const rows = previewRows(config, bobotConfig, kurikulum);
  const heads = isShort
    ? ['No', 'Mata Pelajaran', 'Nilai Akhir', 'Keterangan']
    : isMid
      ? ['No', 'Mata Pelajaran', 'Form.', 'Sum.', 'PTS', 'Capaian']
      : ['No', 'Mata Pelajaran', 'Nilai Akhir', 'Capaian Kompetensi'];
  // Only the standard tables are cut, after six subjects; the short one shows every row. The cut
  // comes after sorting, so another order can bring other subjects into view.
  const lines = isShort ? rows : rows.slice(0, LONG_ROWS);
  const cell = 'border border-black/60 px-1.5 py-0.5';
  return (
    <section aria-label="Pratinjau" className="space-y-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <div>
          <h3 className="font-semibold text-sm">
            Live Preview {isMid ? 'Rapor PTS' : 'Rapor PAS'}{' '}
            <Badge>{isShort ? '4 Kolom Ringkas' : isMid ? '6 Kolom Standar' : '4 Kolom Standar'}</Badge>
          </h3>
          <p className="text-muted text-xs">Otomatis berubah saat opsi di kiri diklik</p>
        </div>
        <SegmentedControl label="Rapor yang ditampilkan" options={TABS} value={tab} onChange={onTab} />
      </div>
      <div className="rounded-control border border-line bg-white p-4 font-serif text-[11px] text-black leading-snug shadow-float">
        <p className="text-center font-bold text-xs uppercase">
          {isMid
            ? 'Laporan Hasil Belajar Tengah Semester (PTS / STS)'
            : 'Laporan Hasil Belajar Akhir Semester (PAS / SAS)'}
        </p>
        <p className="my-2 flex justify-between gap-3">
          <span>
            Nama: <b>{STUDENT}</b>
          </span>
          <span>
            Kelas: <b>4A</b> • Sem. Ganjil
          </span>
        </p>
        <p className="mb-1 font-bold">A. Nilai Akademik & Capaian Belajar</p>
        <table className="w-full border-collapse">
          <thead>
            <tr className="bg-[#f1f5f9]">
              {heads.map(head => (
                <th key={head} className={cell}>
                  {head}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {lines.map((row, index) => {
              const { mapel, formatif, sumatif, tengah, akhir, deskripsi } = row;
              // Must yield as many cells as the heads leave room for between subject and last
              // column: three on the standard mid-term card, which makes six columns, and one on
              // the others, which makes four. The last column holds the predicate in the short
              // format, matching the grade shown, and the description otherwise.
              const scores = isMid && !isShort ? [formatif, sumatif, tengah] : [isMid ? tengah : akhir];
              return (
                <tr key={mapel}>
                  <td className={`${cell} text-center`}>{index + 1}</td>
                  <td className={cell}>{mapel}</td>
                  {scores.map((score, at) => (
                    // biome-ignore lint/suspicious/noArrayIndexKey: the columns keep their places
                    <td key={at} className={`${cell} text-center font-bold`}>
                      {score}
                    </td>
                  ))}
                  <td className={cell}>
                    {isShort ? (isMid ? row.predikatTengah : row.predikatAkhir) : deskripsi}
                  </td>
                </tr>
              );
            })}
          </tbody>
        </table>
        <p className="mt-3 flex justify-between gap-3 text-[9px]">
          <span>4A | {STUDENT.toUpperCase()} | 2425001</span>
          <span>Halaman 1</span>
        </p>
      </div>
      <p className="flex flex-wrap justify-between gap-x-4 text-muted text-xs">
        <span>
          {isMid
            ? `Sumber: ${SOURCES[config.sumberNilai]}`
            : `Bobot: ${describeBobot(bobotConfig, kurikulum, 'SEMESTER')}`}
        </span>
        <span>Urutan: {config.urutanMapel === 'alfabetis' ? 'Alfabetis A–Z' : 'Disiplin Ilmu'}</span>
      </p>
    </section>
  );
}
