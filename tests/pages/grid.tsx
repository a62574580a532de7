/*
 * Draws a page of labelled sections, each feeding one table or list component with data computed
 * from row and column numbers, so a reload gives the same figures. Module constants hold the rows
 * and column sets, and cell functions turn a row and a column key into a value with its tone. In
 * the grades and attendance grids typed text lies in a map over the computed values, while payroll
 * writes edits into its own copy of the rows. The page reads its first choice from the address and
 * then keeps it in state. Sections that are filtered out unmount, so their edits and ticks are
 * lost.
 */
import '@/ui/theme.css';
import { Plus } from 'lucide-react';
import { type Key, type ReactNode, StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { FilterBar } from '@/ui/FilterBar';
import { IconButton } from '@/ui/IconButton';
import { Matrix, type MatrixCell, type MatrixColumn, type MatrixEdit } from '@/ui/Matrix';
import { Money } from '@/ui/Money';
import { Pager } from '@/ui/Pager';
import { QueryBar } from '@/ui/QueryBar';
import { SearchField } from '@/ui/SearchField';
import { SelectionBar } from '@/ui/SelectionBar';
import { type Column, Table } from '@/ui/Table';
import { VirtualList } from '@/ui/VirtualList';

/** Tables and long lists in all their states: `grid.html?show=grades` draws one of them alone. */

interface Student {
  /**
   * Row key throughout; `students` hands the numbers out in sequence, so it is unique within one
   * list.
   */
  nis: string;
  /**
   * Not unique in lists longer than 40, so it must not serve as a key there.
   */
  nama: string;
}

/**
 * Eight first names against five last names share no common factor, so the pairs repeat only after
 * 40 students: index 0 and index 40 are both Aditya Nugroho. Changing either length changes how
 * soon names repeat.
 */
const FIRST = ['Aditya', 'Agung', 'Aisyah', 'Bima', 'Citra', 'Dewi', 'Muhammad Rizky', 'Siti Nurhaliza'];
const LAST = ['Nugroho', 'Juliana', 'Putri Ramadhani', 'Saputra', 'Wijayakusuma'];
/**
 * Numbers run on from 2627001 without gaps, and the room grouping in `Assets` subtracts that same
 * start. Change both together.
 */
const students = (count: number): Student[] =>
  Array.from({ length: count }, (_, at) => ({
    nis: String(2627001 + at),
    nama: `${FIRST[at % FIRST.length]} ${LAST[at % LAST.length]}`,
  }));
/**
 * Forty is exactly one full cycle of name pairs, so no two rows here share a name.
 */
const CLASS = students(40);

/**
 * Leading columns of the three student grids. Their `held: 'left'` is also what the attendance and
 * semester cell functions test to tell a name column from a data column.
 */
const NAMES: MatrixColumn<Student>[] = [
  { key: 'nis', title: 'NIS', width: 76, held: 'left', phone: 'hide' },
  { key: 'nama', title: 'Nama Siswa', width: 180, phoneWidth: 120, held: 'left' },
];
/**
 * Falls back to the name for any key but 'nis', so callers must first make sure the column is one
 * of the two in `NAMES`.
 */
const named = (row: Student, column: string) => (column === 'nis' ? row.nis : row.nama);
/**
 * Gives for example `2627001|t0`. The grades and attendance lookups build the same string by hand,
 * so the format has to change in all three places at once.
 */
const cellKey = (row: Student, column: MatrixColumn<Student>) => `${row.nis}|${column.key}`;

/** What was typed, by cell; everything else is stored. */
function useDrafts() {
  // A missing entry means the cell was not touched; an entry with an empty string means it was
  // cleared. The readers depend on that difference.
  const [drafts, setDrafts] = useState<ReadonlyMap<string, string>>(new Map());
  // Takes a whole batch, so a change over many cells causes one state update.
  const edit = (edits: MatrixEdit<Student>[]) =>
    setDrafts(old => {
      // The copy is needed because React compares state by identity: changing the old map in place
      // would not redraw the grid. It also keeps the updater pure, which matters as StrictMode
      // calls it twice in development.
      const next = new Map(old);
      // When a batch names the same cell twice, the later text wins.
      for (const { row, column, text } of edits) next.set(cellKey(row, column), text);
      return next;
    });
  return { drafts, edit };
}

/**
 * Six tests to a subject: index 13 becomes `t13`, Matematika 3, UH 2. The number after the letter
 * feeds `score`, so keys must stay one letter followed by digits.
 */
const TESTS = Array.from({ length: 60 }, (_, at) => {
  const [subject, test] = [`Matematika ${Math.floor(at / 6) + 1}`, `UH ${(at % 6) + 1}`];
  return { key: `t${at}`, subject, test };
});
/**
 * The title of a test column is markup, so `name` carries the same words as plain text. With two
 * name columns and the mean this makes 63 columns.
 */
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

/**
 * Both the single cells and the mean read through `valueAt`, so a typed mark changes the row's
 * mean on the same redraw.
 */
function Grades() {
  const { drafts, edit } = useDrafts();
  // An untouched cell gives the stored score, a cleared one gives null, and typed text becomes a
  // number after its decimal comma turns into a point: '87,5' gives 87.5.
  const valueAt = (row: Student, key: string) => {
    const draft = drafts.get(`${row.nis}|${key}`);
    return draft === undefined ? score(row.nis, key) : draft === '' ? null : Number(draft.replace(',', '.'));
  };
  const cell = (row: Student, column: MatrixColumn<Student>): MatrixCell | string => {
    // The name and mean columns must return before the code below, because `score` reads digits
    // from the key and these keys have none.
    if (column.key === 'nis' || column.key === 'nama') return named(row, column.key);
    if (column.key === 'mean') {
      // Empty marks leave both the sum and the count, so 80, 90 and an empty cell average 85.0 and
      // not 56.7.
      const values = TESTS.map(test => valueAt(row, test.key)).filter(value => value !== null);
      const mean = values.reduce((sum, value) => sum + value, 0) / values.length;
      return { value: mean.toFixed(1), tone: mean < 75 ? 'trouble' : 'strong' };
    }
    // The stored score is fetched beside the current value so that the mark shows a real
    // difference: typing the old number again clears the mark, though the draft stays in the map.
    const stored = score(row.nis, column.key);
    const value = valueAt(row, column.key);
    // A cleared cell counts as 'removed' only if a score was stored there. From 60 up the tone is
    // good, and a value above 100 keeps that tone but adds the error text.
    return {
      value,
      tone: value === null ? undefined : value < 60 ? 'trouble' : 'good',
      mark: value === stored ? undefined : value === null ? 'removed' : 'changed',
      error: value !== null && value > 100 ? 'Isi antara 0 dan 100.' : undefined,
    };
  };
  // The drafts are spread into pairs because `JSON.stringify` turns a Map itself into `{}`.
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

/**
 * Serves three purposes: the letters a day cell accepts, the keys of the total columns, and the
 * table `letterOf` indexes. Reordering it therefore changes the generated attendance.
 */
const LETTERS = ['H', 'T', 'I', 'S', 'A'];
/**
 * H and the empty string have no entry, so those cells get no tone.
 */
const TONES: Record<string, MatrixCell['tone']> = { T: 'attention', I: 'info', S: 'care', A: 'trouble' };
/**
 * Day keys start with a small d and the total columns use the bare letter, so the two cannot
 * clash. The sunken columns are days 3, 10, 17, 24 and 31, the same days `letterOf` leaves empty.
 */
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

/**
 * The totals are counted from the letters on show, drafts included, and are not stored anywhere.
 */
function Attendance() {
  const { drafts, edit } = useDrafts();
  // Days past 20 and those with remainder 3 by seven start empty. Elsewhere a remainder of 0 to 4
  // picks from `LETTERS` and the rest fall back to H: for 2627002, day 5 leaves 2 and gives I. The
  // draft is joined with `??` so that a cleared cell stays empty instead of showing its stored
  // letter again.
  const letterOf = (row: Student, key: string) => {
    const day = Number(key.slice(1));
    const stored = day % 7 === 3 || day > 20 ? '' : (LETTERS[(Number(row.nis) * day) % 61] ?? 'H');
    return { stored, letter: drafts.get(`${row.nis}|${key}`) ?? stored };
  };
  const cell = (row: Student, column: MatrixColumn<Student>): MatrixCell | string | number => {
    // The side a column is held on decides its role here: left for names, right for totals, none
    // for days.
    if (column.held === 'left') return named(row, column.key);
    if (column.held === 'right') {
      // Of these columns only the days have a `kind`, so the filter drops names and totals before
      // `letterOf` tries to read a day number from the key.
      const count = DAYS.filter(day => day.kind && letterOf(row, day.key).letter === column.key).length;
      return { value: count, tone: count === 0 ? 'faint' : 'strong' };
    }
    // Unlike the grades, clearing a letter is marked as 'changed' too, since only a difference
    // from the stored letter is tested.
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

/**
 * The field names `hours`, `extra` and `cut` double as column keys in `PAY`; renaming one here
 * means renaming its column. Null stands for an empty cell.
 */
interface Staff {
  name: string;
  hours: number | null;
  extra: number | null;
  cut: number | null;
  hasRate: boolean;
}

/**
 * The number after the name is what keeps 90 people apart, since the name pairs repeat after 40,
 * and the name is the row key. Every seventeenth person from index 4 on has no rate.
 */
const STAFF: Staff[] = students(90).map(({ nama }, at) => ({
  name: `${nama} ${at + 1}`,
  hours: (at * 7) % 30,
  extra: at % 3 ? 150_000 : null,
  cut: at % 5 ? null : 50_000,
  hasRate: at % 17 !== 4,
}));
/**
 * Empty amounts count as zero and the result never drops below zero. Index 1 has 7 hours and
 * 150,000 extra, which makes 570,000; index 0 has no hours and a cut of 50,000, which makes 0.
 */
const takeHome = ({ hours, extra, cut }: Staff) =>
  Math.max(0, (hours ?? 0) * 60_000 + (extra ?? 0) - (cut ?? 0));
/**
 * In both amount groups the first column is bound to a real field, `extra` or `cut`. The other
 * five, such as `in1` or `out1`, have no field at the start and show as empty.
 */
const PAY: MatrixColumn<Staff>[] = [
  {
    key: 'name',
    title: 'Nama Pegawai',
    width: 220,
    phoneWidth: 130,
    held: 'left',
    render: ({ name, hasRate }) => (
      <>
        {name}
        {!hasRate && <span className="block font-normal text-muted text-xs">Tarif belum disetel</span>}
      </>
    ),
  },
  { key: 'hours', title: 'Beban Jam', width: 64, kind: 'number' },
  ...Array.from(
    { length: 6 },
    (_, at): MatrixColumn<Staff> => ({
      key: at ? `in${at}` : 'extra',
      title: at ? `+ Tunjangan ${at}` : '+ Pemasukan Lain',
      width: 104,
      kind: 'amount',
      group: 'Pemasukan',
    }),
  ),
  ...Array.from(
    { length: 6 },
    (_, at): MatrixColumn<Staff> => ({
      key: at ? `out${at}` : 'cut',
      title: at ? `- Potongan ${at}` : '- Potongan Lain',
      width: 104,
      kind: 'amount',
      group: 'Potongan',
    }),
  ),
  {
    key: 'net',
    title: 'Take Home Pay',
    width: 148,
    numeric: true,
    held: 'right',
    // Without a rate the amount is passed as null rather than as a figure. A take-home pay of zero
    // is falsy, which gives it the trouble tone.
    render: staff => (
      <Money
        strong
        value={staff.hasRate ? takeHome(staff) : null}
        tone={takeHome(staff) ? undefined : 'trouble'}
      />
    ),
  },
];

/**
 * Rows live in state here, so an edit reaches the net column through the row itself and needs no
 * map of drafts.
 */
function Payroll() {
  const [staff, setStaff] = useState(STAFF);
  // Holds row keys, which are names in this grid; the first twenty start ticked.
  const [ticked, setTicked] = useState<ReadonlySet<Key>>(new Set(STAFF.slice(0, 20).map(({ name }) => name)));
  const edit = (edits: MatrixEdit<Staff>[]) =>
    setStaff(old => {
      // A Map keeps the place of a key that is set again, so edited rows stay where they were in
      // the list.
      const next = new Map(old.map(person => [person.name, person]));
      // Spreads the person from `next` and not from `row`, so several edits to one person in a
      // batch add up instead of the last undoing the others.
      for (const { row, column, number } of edits)
        next.set(row.name, { ...next.get(row.name)!, [column.key]: number });
      return [...next.values()];
    });
  // A cell finds its value by column key, hence the cast, and a key the row lacks becomes null.
  // Cells are locked unless the person has a rate and is ticked, so ticking a row opens it for
  // typing.
  return (
    <Matrix
      label="Gaji Januari 2027"
      rows={staff}
      rowKey={({ name }) => name}
      rowName={({ name }) => name}
      columns={PAY}
      cell={(row, { key }) => ({
        value: (row as unknown as Record<string, number | null>)[key] ?? null,
        locked: !row.hasRate || !ticked.has(row.name),
      })}
      onEdit={edit}
      ticks={{ ticked, onChange: setTicked, canTick: ({ hasRate }) => hasRate }}
      groupTitle={group => (
        <>
          {group}
          <IconButton icon={Plus} size="sm" label={`Tambah kolom ${group}`} className="-my-2" />
        </>
      )}
      size="roomy"
      className="max-h-[70dvh]"
    />
  );
}

/**
 * A grid without `onEdit`. It may name `SESSIONS` above its declaration because the constant is
 * read at render time, when the whole module has run.
 */
function Recap() {
  return (
    <Matrix
      label="Kehadiran semester"
      rows={CLASS}
      rowKey={row => row.nis}
      rowName={row => row.nama}
      columns={SESSIONS}
      cell={(row, column) => {
        // Must come first: the name keys have no session number to read.
        if (column.held) return named(row, column.key);
        // The attendance rule without its empty days. Remainders repeat after 61 sessions, so `s5`
        // and `s66` give a student the same letter.
        const letter = LETTERS[(Number(row.nis) * Number(column.key.slice(1))) % 61] ?? 'H';
        return { value: letter, tone: TONES[letter] };
      }}
      className="max-h-[70dvh]"
    />
  );
}
/**
 * Groups hold 28 sessions and the shown number restarts in each: index 28 is session 1 of Bulan 2,
 * and Bulan 8 holds the last four. Names therefore repeat between groups, while the running key
 * does not.
 */
const SESSIONS: MatrixColumn<Student>[] = [
  ...NAMES,
  ...Array.from(
    { length: 200 },
    (_, at): MatrixColumn<Student> => ({
      key: `s${at + 1}`,
      name: `${(at % 28) + 1} Matematika`,
      title: (
        <span className="inline-flex flex-col items-center gap-1">
          <span className="h-26 [writing-mode:sideways-lr]">Matematika</span>
          {(at % 28) + 1}
        </span>
      ),
      width: 32,
      group: `Bulan ${Math.floor(at / 28) + 1}`,
    }),
  ),
];

/**
 * Columns for `Table`, which has a type of its own apart from the matrix. The two halves of the
 * year expand to `in0`, `out0`, `in1` and `out1`, and the amounts at the foot are fixed figures,
 * not sums of the rows.
 */
const CASH: Column<Student>[] = [
  { key: 'nis', title: 'NIS', width: 92, phoneWidth: 72, cell: row => row.nis, phone: 'hide' },
  {
    key: 'nama',
    title: 'Nama',
    width: 220,
    phoneWidth: 120,
    held: true,
    sortBy: row => row.nama,
    cell: row => row.nama,
    phone: 'title',
    foot: 'Jumlah',
  },
  { key: 'kelas', title: 'Kelas', width: 100, cell: () => 'XI-IPA-1' },
  { key: 'ket', title: 'Keterangan', width: 260, cell: () => 'SPP Januari, dibayar di loket' },
  ...['Semester Ganjil', 'Semester Genap'].flatMap((group, half): Column<Student>[] => [
    {
      key: `in${half}`,
      title: 'Masuk (Debit)',
      numeric: true,
      width: 164,
      group,
      // Tests `at` the opposite way from the outgoing column, so one of the two is zero: 3 gives
      // 1,250,000 in and nothing out, 4 gives nothing in and 150,000 out.
      cell: (_, at) => <Money way="in" value={at % 3 ? 0 : 1_250_000} />,
      foot: <Money value={125_000_000} />,
    },
    {
      key: `out${half}`,
      title: 'Keluar (Kredit)',
      numeric: true,
      width: 164,
      group,
      cell: (_, at) => <Money way="out" value={at % 3 ? 150_000 : 0} />,
      foot: <Money value={84_300_000} />,
    },
  ]),
];

/**
 * A count of 1500 switches to the long list; other counts cut from the class, which has 40 rows to
 * give.
 */
function Rows({ count, phone }: { count: number; phone?: 'scroll' }) {
  const [ticked, setTicked] = useState<ReadonlySet<Key>>(new Set());
  // The bar and the table share the one set of ticks, so clearing the bar unticks the rows. With
  // three or more ticked, the bar is told that two are hidden. Passing `phone` also turns the row
  // details off.
  return (
    <SelectionBar
      count={ticked.size}
      unit="siswa"
      hidden={ticked.size > 2 ? 2 : 0}
      onClear={() => setTicked(new Set())}
      idle={<FilterBar search={<SearchField value="" onChange={() => {}} />} count={`${count} siswa`} />}
      actions={
        <>
          <Button size="sm">Cetak</Button>
          <Button size="sm" variant="danger-quiet">
            Hapus
          </Button>
        </>
      }
    >
      <Table
        label="Siswa"
        columns={CASH}
        rows={count === 1500 ? SCHOOL : CLASS.slice(0, count)}
        rowKey={row => row.nis}
        rowName={row => row.nama}
        detail={phone ? undefined : row => `Rincian ${row.nama}`}
        ticks={{ ticked, onChange: setTicked }}
        phone={phone}
        className="max-h-[60dvh]"
      />
    </SelectionBar>
  );
}
/**
 * Built once for the module, so the table and the virtual list get the same array on each render.
 */
const SCHOOL = students(1500);

/**
 * Rooms take 25 students each: 2627025 is still in Ruang 1 and 2627026 opens Ruang 2, which makes
 * 60 rooms.
 */
function Assets() {
  return (
    <VirtualList
      label="Aset"
      items={SCHOOL}
      itemKey={row => row.nis}
      estimate={72}
      group={row => `Ruang ${Math.floor((Number(row.nis) - 2627001) / 25) + 1}`}
      groupHead={(room, items) => `${room} (${items.length})`}
    >
      {row => (
        <div className="border-line border-b px-4 py-3">
          <b>{row.nama}</b>
          <p className="text-muted">{row.nis}</p>
        </div>
      )}
    </VirtualList>
  );
}

function Bars() {
  const [page, setPage] = useState(5);
  const [size, setSize] = useState(25);
  // The class chosen now, as against `shown`, the class last fetched. The first bar is stale while
  // the two differ, and fetching copies the choice over.
  const [kelas, setKelas] = useState('X-1');
  const [shown, setShown] = useState('X-1');
  // All the dropdowns on both bars share one value, so changing any of them changes the rest and
  // makes the first bar stale.
  const select = (label: string) => (
    <CustomDropdown label={label} options={['X-1', 'X-2']} value={kelas} onChange={setKelas} />
  );
  // Both pagers work on the same page and size, so moving one moves the other. The list items
  // reuse the keys given to the amounts.
  return (
    <div className="space-y-6 p-4">
      <QueryBar action="Tarik Data" isStale={kelas !== shown} onFetch={() => setShown(kelas)}>
        {select('Kelas')}
        {select('Mapel')}
        {select('Semester')}
      </QueryBar>
      <QueryBar action="Tarik Data" isStale={false} onFetch={() => {}}>
        {select('Kelas')}
        {select('Periode')}
      </QueryBar>
      <Pager page={page} pageSize={size} total={1500} unit="siswa" onChange={setPage} />
      <Pager
        page={page}
        pageSize={size}
        total={1500}
        range={(first, last, all) => (
          <>
            Menampilkan{' '}
            <b>
              {first}–{last}
            </b>{' '}
            dari <b>{all}</b> siswa
          </>
        )}
        numbered
        sizes={[25, 50, 100]}
        onPageSize={setSize}
        onChange={setPage}
      />
      <ul className="w-60 space-y-1 text-right">
        {[
          <Money key="in" value={125_000_000} way="in" />,
          <Money key="out" value={50_000} way="out" />,
          <Money key="none" value={0} way="out" />,
          <Money key="sum" value={84_300_000} strong />,
          <Money key="less" value={-20_000} tone="trouble" strong />,
          <Money key="short" value={12_345_678} short />,
        ].map(money => (
          <li key={money.key}>{money}</li>
        ))}
      </ul>
    </div>
  );
}

/**
 * A key is at once the `show` value and the React key, and the order here is the order on the
 * page. The small wrapper components are made once at this level; made inside `Page` they would be
 * new types on each render and would lose their ticks.
 */
const SHOWN: Record<string, { title: string; body: () => ReactNode }> = {
  none: { title: 'Kosong', body: () => null },
  grades: { title: 'Matrix: nilai', body: Grades },
  attendance: { title: 'Matrix: kehadiran', body: Attendance },
  payroll: { title: 'Matrix: gaji', body: Payroll },
  recap: { title: 'Matrix: semester', body: Recap },
  table: { title: 'Table', body: () => <Rows count={12} /> },
  held: { title: 'Table: held', body: () => <Rows count={12} phone="scroll" /> },
  long: { title: 'Table: 1500', body: () => <Rows count={1500} /> },
  assets: { title: 'VirtualList', body: Assets },
  bars: { title: 'Bars', body: Bars },
};

function Page() {
  // The address gives only the first value; pressing a button changes the state and leaves the
  // address alone. With no value all sections are drawn, and an unknown one leaves just the
  // buttons.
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
