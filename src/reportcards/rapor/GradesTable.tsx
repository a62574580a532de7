/*
 * Draws the table of grades on a report card from a list of column definitions. Format, curriculum
 * and kind of report pick one list; head, widths and cells all derive from it, so a changed
 * definition reaches the three together. A cell gets its content from a function of the subject's
 * row, which for texts also receives the student, the settings and the level. Subjects may be
 * split under group titles, but their numbering runs through the whole table.
 */
import { Fragment, type ReactNode } from 'react';
import { cx } from '@/ui/cx';
import { getDeskripsiK13, getDeskripsiMerdeka, getPredikat, getPredikatLabel } from '../rules/deskripsiRapor';
import type { Jenjang } from '../shared/jenjangRaporUtils';
import { type CardContext, type CardView, groupSubjects, type SubjectRow } from './cardContent';
import { cell, head, table } from './paperStyle';

/**
 * What the texts may need beyond the row itself. GradesTable passes its remaining props as this
 * object, so a field added here must also be a prop there.
 */
interface Words extends CardContext {
  jenjang: Jenjang;
  kelas: string | null;
  nama: string;
}

/**
 * A column fills its cells by score or by text; where both are set, score wins, since it is tested
 * first. Over and head joined serve as React key and must be unique within a list.
 */
interface GradeColumn {
  head: string;
  /** A second line in the head. */
  sub?: string;
  /** Stands over several columns. */
  over?: string;
  /** In mm. */
  width: number;
  score?: (row: SubjectRow) => number;
  text?: (row: SubjectRow, words: Words) => string;
  /** The text is a letter, not a sentence. */
  short?: boolean;
  strong?: boolean;
}

const merdekaWords = ({ nilai, mapel, kkm }: SubjectRow, words: Words) =>
  getDeskripsiMerdeka(nilai, mapel, words.jenjang, words.nama, {
    kelas: words.kelas,
    semester: words.selectedSemester,
    customTpConfig: words.settings.tp,
    tpMode: words.settings.tpMode,
    kkm,
  });

/**
 * Both halves of the K13 semester table take their number and letter from the same final score;
 * only the description depends on isSkill. Their heads repeat, so it is over that keeps the keys
 * apart.
 */
const k13Part = (over: string, isSkill: boolean): GradeColumn[] => [
  { over, head: 'Angka', width: 11, score: row => row.nilai },
  { over, head: 'Pred', width: 8, text: row => getPredikat(row.nilai), short: true },
  { over, head: 'Deskripsi', width: 59.5, text: row => getDeskripsiK13(row.nilai, row.mapel, isSkill) },
];

const SHORT: GradeColumn[] = [
  { head: 'Nilai Akhir', width: 28, score: row => row.nilai, strong: true },
  {
    head: 'Keterangan',
    width: 60,
    text: (row, { settings }) => getPredikatLabel(row.nilai, settings.pts.predikat),
    short: true,
  },
];

/**
 * Looked up by curriculum, a space and the kind of report, as in “K13 PTS”. Each pairing in use
 * needs an entry, because the lookup asserts that it exists. The subject column has no width and
 * takes what these leave.
 */
const FULL: Record<string, GradeColumn[]> = {
  'K13 PTS': [
    { head: 'Rata UH', width: 11, score: row => row.scores.uh },
    { head: 'Nilai PTS', width: 11, score: row => row.scores.pts },
    { head: 'Nilai Akhir', width: 12, score: row => row.nilai, strong: true },
    { head: 'Deskripsi Kemajuan Belajar', width: 110, text: row => getDeskripsiK13(row.nilai, row.mapel) },
  ],
  'K13 SEMESTER': [...k13Part('Pengetahuan', false), ...k13Part('Keterampilan', true)],
  'MERDEKA PTS': [
    { head: 'Formatif', sub: '(TP)', width: 14, score: row => row.scores.formatif },
    { head: 'Sumatif', sub: '(LM/STS)', width: 16, score: row => row.scores.sumatif_pts },
    { head: 'Nilai PTS', sub: '(Akhir)', width: 14, score: row => row.nilai, strong: true },
    { head: 'Capaian Pembelajaran', width: 106, text: merdekaWords },
  ],
  'MERDEKA SEMESTER': [
    { head: 'Nilai Akhir', width: 12, score: row => row.nilai, strong: true },
    { head: 'Capaian Kompetensi', width: 134, text: merdekaWords },
  ],
};

/** A score; below the pass mark it is red, and heavier for printers without colour. */
function Score({ value, kkm }: { value: number; kkm: number }) {
  // Reaching the pass mark is enough: with a mark of 75, a score of 75 is plain and 74 is red.
  if (value >= kkm) return <span className="font-semibold">{value}</span>;
  return (
    <span className="font-black text-[#dc2626]" title={`Nilai ${value} di bawah KKM (${kkm})`}>
      {value}
    </span>
  );
}

function Heads({ columns }: { columns: GradeColumn[] }) {
  // Groups keep the order of their first column. For the K13 semester, No and Mata Pelajaran span
  // two head rows, each of the two groups spans three columns, and the six names go below. A list
  // must set over on every column or on none, or the first row comes out too short.
  const groups = [...new Set(columns.flatMap(({ over }) => over ?? []))];
  const own = groups.length > 0 ? 2 : 1;
  const names = columns.map(({ over = '', head: name, sub }) => (
    <th key={over + name} className={head}>
      {name}
      {sub && <span className="block font-normal">{sub}</span>}
    </th>
  ));
  return (
    <thead>
      <tr>
        <th rowSpan={own} className={head}>
          No
        </th>
        <th rowSpan={own} className={head}>
          Mata Pelajaran
        </th>
        {groups.length === 0 && names}
        {groups.map(group => (
          <th key={group} colSpan={columns.filter(({ over }) => over === group).length} className={head}>
            {group}
          </th>
        ))}
      </tr>
      {groups.length > 0 && <tr>{names}</tr>}
    </thead>
  );
}

interface GradesTableProps extends CardContext {
  rows: SubjectRow[];
  view: CardView;
  jenjang: Jenjang;
  kelas: string | null;
  nama: string;
}

/** The grades of one card, in the table that curriculum, report and format ask for. */
export function GradesTable({ rows, view: { mode, format }, ...words }: GradesTableProps) {
  const isShort = format === 'ringkas';
  const columns = isShort ? SHORT : FULL[`${words.kurikulum} ${mode}`]!;
  const isGrouped = isShort || words.kurikulum === 'MERDEKA';
  // The full K13 table becomes one group without a title, so both ways go through the same drawing
  // below.
  const groups = isGrouped ? groupSubjects(rows, words.jenjang) : [{ title: null, rows }];
  // The short table halves the padding of its rows from ten subjects on.
  const room = isShort && rows.length >= 10 ? 'py-[calc(var(--line)/2)]' : 'py-(--line)';
  // The two extra columns are No and Mata Pelajaran, which stand in no list.
  const wholeRow = (content: ReactNode, className: string) => (
    <tr>
      <td colSpan={columns.length + 2} className={cx(cell, className)}>
        {content}
      </td>
    </tr>
  );
  // Counted up while the rows are made, across groups: after a first group of four, the next one
  // starts at 5. It is local, so each render begins again at 1.
  let number = 0;
  return (
    <table className={table}>
      <colgroup>
        <col style={{ width: isShort ? '9mm' : '8mm' }} />
        <col />
        {columns.map(({ over = '', head: name, width }) => (
          <col key={over + name} style={{ width: `${width}mm` }} />
        ))}
      </colgroup>
      <Heads columns={columns} />
      {rows.length === 0 && (
        <tbody>
          {wholeRow(
            mode === 'PTS'
              ? 'Belum ada data nilai tengah semester ini.'
              : 'Belum ada data nilai semester ini.',
            'py-3 text-center italic',
          )}
        </tbody>
      )}
      {groups.map(({ title, rows: members }) => {
        // Rows are made before they are split, so the numbers stay in order: of five, two go with
        // the title and three into a tbody of their own.
        const drawn = members.map(row => (
          <tr key={row.mapel} className="leading-[12pt]">
            <td className={cx(cell, 'px-0 text-center', room)}>{++number}</td>
            <td className={cx(cell, room)}>{row.mapel}</td>
            {columns.map(({ over = '', head: name, score, text, short, strong }) =>
              score ? (
                <td
                  key={over + name}
                  className={cx(cell, 'px-0 text-center', room, strong && !isShort && 'text-[11pt]')}
                >
                  <Score value={score(row)} kkm={row.kkm} />
                </td>
              ) : (
                <td
                  key={over + name}
                  className={cx(
                    cell,
                    room,
                    short ? 'px-0 text-center' : 'text-(length:--small) leading-[1.15]',
                  )}
                >
                  {text?.(row, words)}
                </td>
              ),
            )}
          </tr>
        ));
        // A heading is never the last line of a sheet: its first two rows come along.
        return (
          <Fragment key={title}>
            <tbody className="break-inside-avoid">
              {title &&
                wholeRow(title, 'bg-[#f1f5f9] py-[0.4mm] font-bold text-[8.5pt] leading-[11pt] uppercase')}
              {drawn.slice(0, 2)}
            </tbody>
            {/* An empty one would go on below a repeated head. */}
            {drawn.length > 2 && <tbody>{drawn.slice(2)}</tbody>}
          </Fragment>
        );
      })}
    </table>
  );
}
