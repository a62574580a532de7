import '@/ui/theme.css';
import { type ReactNode, StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Button } from '@/ui/Button';
import { Matrix, type MatrixCell, type MatrixColumn, type MatrixEdit } from '@/ui/Matrix';

/** Tables and long lists in all their states: `grid.html?show=grades` draws one of them alone. */

interface Student {
  nis: string;
  nama: string;
}

const FIRST = ['Aditya', 'Agung', 'Aisyah', 'Bima', 'Citra', 'Dewi', 'Muhammad Rizky', 'Siti Nurhaliza'];
const LAST = ['Nugroho', 'Juliana', 'Putri Ramadhani', 'Saputra', 'Wijayakusuma'];
const students = (count: number): Student[] =>
  Array.from({ length: count }, (_, at) => ({
    nis: String(2627001 + at),
    nama: `${FIRST[at % FIRST.length]} ${LAST[at % LAST.length]}`,
  }));
const CLASS = students(40);

const NAMES: MatrixColumn<Student>[] = [
  { key: 'nis', title: 'NIS', width: 76, held: 'left', phone: 'hide' },
  { key: 'nama', title: 'Nama Siswa', width: 180, phoneWidth: 120, held: 'left' },
];
const named = (row: Student, column: string) => (column === 'nis' ? row.nis : row.nama);
const cellKey = (row: Student, column: MatrixColumn<Student>) => `${row.nis}|${column.key}`;

/** What was typed, by cell; everything else is stored. */
function useDrafts() {
  const [drafts, setDrafts] = useState<ReadonlyMap<string, string>>(new Map());
  const edit = (edits: MatrixEdit<Student>[]) =>
    setDrafts(old => {
      const next = new Map(old);
      for (const { row, column, text } of edits) next.set(cellKey(row, column), text);
      return next;
    });
  return { drafts, edit };
}

const TESTS = Array.from({ length: 60 }, (_, at) => {
  const [subject, test] = [`Matematika ${Math.floor(at / 6) + 1}`, `UH ${(at % 6) + 1}`];
  return { key: `t${at}`, subject, test };
});
const GRADES: MatrixColumn<Student>[] = [
  ...NAMES,
  ...TESTS.map(
    ({ key, subject, test }): MatrixColumn<Student> => ({
      key,
      name: `${subject} ${test}`,
      title: (
        <>
          {subject} <b className="block font-medium text-ink">{test}</b>
        </>
      ),
      width: 88,
      phoneWidth: 72,
      kind: 'number',
    }),
  ),
  { key: 'mean', title: 'Rata Rata', width: 72, held: 'right' },
];
const score = (nis: string, key: string) => {
  const dice = (Number(nis) * 31 + Number(key.slice(1)) * 17) % 47;
  return dice === 0 ? null : 53 + dice;
};

function Grades() {
  const { drafts, edit } = useDrafts();
  const valueAt = (row: Student, key: string) => {
    const draft = drafts.get(`${row.nis}|${key}`);
    return draft === undefined ? score(row.nis, key) : draft === '' ? null : Number(draft.replace(',', '.'));
  };
  const cell = (row: Student, column: MatrixColumn<Student>): MatrixCell | string => {
    if (column.key === 'nis' || column.key === 'nama') return named(row, column.key);
    if (column.key === 'mean') {
      const values = TESTS.map(test => valueAt(row, test.key)).filter(value => value !== null);
      const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
      return { value: mean.toFixed(1), tone: mean < 75 ? 'trouble' : 'strong' };
    }
    const stored = score(row.nis, column.key);
    const value = valueAt(row, column.key);
    return {
      value,
      tone: value === null ? undefined : value < 60 ? 'trouble' : 'good',
      mark: value === stored ? undefined : value === null ? 'removed' : 'changed',
      error: value !== null && value > 100 ? 'Isi antara 0 dan 100.' : undefined,
    };
  };
  return (
    <>
      <Matrix
        label="Nilai X-2"
        rows={CLASS}
        rowKey={row => row.nis}
        rowName={row => row.nama}
        columns={GRADES}
        cell={cell}
        onEdit={edit}
        className="max-h-[70dvh]"
      />
      <output data-testid="drafts">{JSON.stringify([...drafts])}</output>
    </>
  );
}

const LETTERS = ['H', 'T', 'I', 'S', 'A'];
const TONES: Record<string, MatrixCell['tone']> = { T: 'attention', I: 'info', S: 'care', A: 'trouble' };
const DAYS: MatrixColumn<Student>[] = [
  ...NAMES,
  ...Array.from(
    { length: 31 },
    (_, at): MatrixColumn<Student> => ({
      key: `d${at + 1}`,
      title: String(at + 1),
      width: 27,
      phoneWidth: 40,
      kind: 'letter',
      letters: LETTERS,
      group: 'Tanggal (2027-01)',
      sunken: at % 7 === 2,
    }),
  ),
  ...LETTERS.map(
    (letter): MatrixColumn<Student> => ({
      key: letter,
      title: letter,
      width: 30,
      held: 'right',
      group: 'Rekap Total',
    }),
  ),
];

function Attendance() {
  const { drafts, edit } = useDrafts();
  const letterOf = (row: Student, key: string) => {
    const day = Number(key.slice(1));
    const stored = day % 7 === 3 || day > 20 ? '' : (LETTERS[(Number(row.nis) * day) % 61] ?? 'H');
    return { stored, letter: drafts.get(`${row.nis}|${key}`) ?? stored };
  };
  const cell = (row: Student, column: MatrixColumn<Student>): MatrixCell | string | number => {
    if (column.held === 'left') return named(row, column.key);
    if (column.held === 'right') {
      const count = DAYS.filter(day => day.kind && letterOf(row, day.key).letter === column.key).length;
      return { value: count, tone: count === 0 ? 'faint' : 'strong' };
    }
    const { stored, letter } = letterOf(row, column.key);
    return { value: letter, tone: TONES[letter], mark: letter === stored ? undefined : 'changed' };
  };
  return (
    <Matrix
      label="Kehadiran X-2"
      rows={CLASS}
      rowKey={row => row.nis}
      rowName={row => row.nama}
      columns={DAYS}
      cell={cell}
      onEdit={edit}
      startAt="d14"
      className="max-h-[70dvh]"
    />
  );
}

const SHOWN: Record<string, { title: string; body: () => ReactNode }> = {
  none: { title: 'Kosong', body: () => null },
  grades: { title: 'Matrix: nilai', body: Grades },
  attendance: { title: 'Matrix: kehadiran', body: Attendance },
};

function Page() {
  const [only, setOnly] = useState(new URLSearchParams(location.search).get('show'));
  return (
    <main className="mx-auto max-w-[1144px] space-y-6 py-4">
      <nav className="flex flex-wrap gap-2 px-4">
        {Object.entries(SHOWN).map(([key, { title }]) => (
          <Button key={key} size="sm" aria-pressed={key === only} onClick={() => setOnly(key)}>
            {title}
          </Button>
        ))}
      </nav>
      {Object.entries(SHOWN)
        .filter(([key]) => !only || key === only)
        .map(([key, { title, body: Body }]) => (
          <section key={key} aria-label={title} className="border-line border-y bg-card">
            <h2 className="px-4 py-3 text-lg">{title}</h2>
            <Body />
          </section>
        ))}
    </main>
  );
}

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Page />
  </StrictMode>,
);
