/*
 * Shows the book of students as a filtered, paged table with actions on each row. The caller owns
 * the filter and the ticks, and gets a whole new value on each change; only the page number is
 * kept here. Rows take one path: the filter is deferred, `filterBook` picks the matching students,
 * and one page of them is sliced out for `Table`. Detail, form and transfer are handed to the
 * caller through `onOpen`, while deletion is asked for and run from here.
 */
import {
  ArrowRightLeft,
  IdCard,
  MapPin,
  Pencil,
  Phone,
  Search,
  Trash2,
  TriangleAlert,
  UsersRound,
} from 'lucide-react';
import { type Key, type ReactNode, useDeferredValue, useMemo, useState } from 'react';
import { readSex } from '@/core/lib/students';
import { Avatar } from '@/ui/Avatar';
import { Badge } from '@/ui/Badge';
import { Combobox } from '@/ui/Combobox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { FilterBar } from '@/ui/FilterBar';
import { Pager } from '@/ui/Pager';
import { RowActions } from '@/ui/RowActions';
import { SearchField } from '@/ui/SearchField';
import { type Column, Table } from '@/ui/Table';
import { useIsDesktop, useIsPhone } from '@/ui/useMediaQuery';
import { askAndDo } from '../askAndDo';
import { deleteStudentPermanently } from '../deleteStudentPermanently';
import { formatStudentDate, listIncompleteStudentData } from '../student';
import type { ListedStudent } from './queries';
import { ALL_STUDENTS, filterBook, type IndexedBook, type StudentFilter } from './studentList';

/**
 * The page count, the slice and the `Pager` all read this, and they must agree or rows would be
 * skipped or shown twice.
 */
const PAGE_SIZE = 25;

/**
 * 'Semua' stands for no choice. The count of active filters compares against this exact word, so
 * the two must change together; the same holds for the origins below.
 */
const SEXES = [
  { value: 'Semua', label: 'Semua Gender' },
  { value: 'L', label: 'Laki-Laki' },
  { value: 'P', label: 'Perempuan' },
] as const;
const ORIGINS = [{ value: 'Semua', label: 'Semua Tipe' }, 'Reguler', 'Mutasi Masuk'] as const;

interface StudentTableProps {
  /**
   * Needed here only for deletion; the rows come from `book`.
   */
  idSekolah: string;
  /**
   * Supplies the class options as well as the rows, so the options stay complete whatever the
   * filter leaves over.
   */
  book: IndexedBook;
  filter: StudentFilter;
  onFilter: (filter: StudentFilter) => void;
  /**
   * Holds the `id` of students, as given by `rowKey`. The "dipilih" count takes the size of the
   * whole set, including ticks on other pages.
   */
  ticked: ReadonlySet<Key>;
  onTick: (ticked: ReadonlySet<Key>) => void;
  /**
   * Without it a row offers only its detail.
   */
  canEdit: boolean;
  onOpen: (kind: 'detail' | 'form' | 'transfer', student: ListedStudent) => void;
  /** How a school's first students come in. */
  begin: ReactNode;
}

/** Flags a record with gaps; it pulses twice and rests, since half of the records have some in September. */
function Gaps({ student }: { student: ListedStudent }) {
  const missing = listIncompleteStudentData(student);
  if (missing.length === 0) return null;
  // One text serves as tooltip and as label for screen readers. Two gaps give three lines: the
  // heading and a "- " line for each.
  const text = ['Data belum lengkap:', ...missing.map(item => `- ${item}`)].join('\n');
  return (
    <span role="img" aria-label={text} title={text} className="relative z-1 text-trouble">
      <TriangleAlert className="size-4 animate-pulse [animation-iteration-count:2]" />
    </span>
  );
}

const SexBadge = ({ student: { jk } }: { student: ListedStudent }) => {
  // When `readSex` finds no letter, no badge is drawn. The letter it returns decides the tone, not
  // the stored `jk`.
  const letter = readSex(jk);
  return letter && <Badge tone={letter === 'L' ? 'info' : 'care'}>{letter}</Badge>;
};

export function StudentTable(props: StudentTableProps) {
  const { idSekolah, book, filter, onFilter, ticked, onTick, canEdit, onOpen, begin } = props;
  // A new filter begins on its first page.
  const [place, setPlace] = useState({ filter, page: 1 });
  // Changes what is built, beyond styling: shorter action labels, no photo, no gap flag and no
  // ticks. The `max-*` classes on the columns hide cells by CSS alone.
  const isPhone = useIsPhone();
  // Decides only whether the search field takes focus; on a touch screen focus would bring up the
  // keyboard over the list.
  const isDesktop = useIsDesktop();
  // The controls show `filter` at once, while the rows follow this deferred copy, so typing stays
  // quick in a long book. For a moment the rows may still belong to the previous filter.
  const shownFilter = useDeferredValue(filter);
  // Ticking or turning a page reuses this result; a new `book` or a new deferred filter makes it
  // run again.
  const students = useMemo(() => filterBook(book, shownFilter), [book, shownFilter]);
  // 51 students need 3 pages. An empty result still counts as one page, which keeps `page` at 1 or
  // more and `first` from going negative.
  const pages = Math.max(1, Math.ceil(students.length / PAGE_SIZE));
  // The stored page counts only for the very filter object it was stored with. `change` makes a
  // new object each time, so any change leads back to page 1 without an effect to reset it. The
  // upper bound matters when the list shrinks: on page 3 of 51 students, deleting one leaves 50
  // and therefore 2 pages, and page 2 is shown.
  const page = place.filter === filter ? Math.min(place.page, pages) : 1;
  // Index of the page's first student in the filtered list: page 2 starts at 25 and takes 25 to
  // 49.
  const first = (page - 1) * PAGE_SIZE;
  // Merges into the live filter, not the deferred one; otherwise a second quick change would undo
  // a first that the rows haven't caught up with.
  const change = (part: Partial<StudentFilter>) => onFilter({ ...filter, ...part });

  // Passes `askAndDo` the question, the deletion and the success message. The name is read
  // beforehand, so the message can still give it once the record is gone.
  const remove = (student: ListedStudent) => {
    const { nama, nis, kelas } = student;
    return askAndDo(
      {
        title: 'Hapus Permanen?',
        text: `Anda akan menghapus permanen data siswa berikut dari database:\n\n${nama}\nNIS: ${nis} • Kelas: ${kelas ?? '-'}\n\n⚠ Tindakan ini TIDAK DAPAT dibatalkan.`,
        icon: 'warning',
        danger: true,
        restsOn: [],
        confirmButtonText: 'Ya, Hapus Permanen',
      },
      () => deleteStudentPermanently(idSekolah, student),
      { title: 'Terhapus', text: `Data siswa ${nama} telah dihapus permanen.` },
    );
  };

  // Used twice: by the AKSI column on wider screens and inside the card on phones, where that
  // column is hidden. Without `canEdit` the last three entries are `false` and not objects, so the
  // list may hold gaps.
  const actions = (student: ListedStudent) => (
    <RowActions
      labelled={isPhone}
      className={isPhone ? 'relative z-1 -mx-4 mt-2.5 -mb-3' : 'relative z-1'}
      actions={[
        {
          label: isPhone ? 'Detail' : 'Biodata Lengkap',
          icon: IdCard,
          // A click on the row itself opens the same detail.
          onClick: () => onOpen('detail', student),
        },
        canEdit && {
          label: isPhone ? 'Edit' : 'Edit Data Siswa',
          icon: Pencil,
          onClick: () => onOpen('form', student),
        },
        canEdit && {
          label: isPhone ? 'Mutasi' : 'Mutasi/Keluarkan',
          icon: ArrowRightLeft,
          onClick: () => onOpen('transfer', student),
        },
        canEdit && {
          label: isPhone ? 'Hapus' : 'Hapus Permanen',
          icon: Trash2,
          danger: true,
          onClick: () => remove(student),
        },
      ]}
    />
  );

  // On narrower screens columns go, so that the actions stay in reach; the student's card has them all.
  const columns: Column<ListedStudent>[] = [
    {
      key: 'nama',
      title: 'NAMA LENGKAP & NIS',
      width: 272,
      phone: 'title',
      // Phones get the name as it is stored; wider screens get it in capitals, with the photo and
      // the gap flag.
      cell: student => (
        <span className="flex min-w-0 items-center gap-2.5">
          <Avatar name={student.nama} src={isPhone ? null : student.foto} />
          <span className="min-w-0">
            <span className="line-clamp-2 break-words leading-snug sm:line-clamp-1">
              {isPhone ? student.nama : student.nama.toUpperCase()}
            </span>
            <span className="flex items-center gap-1.5 font-normal text-muted text-xs tabular-nums">
              {student.nis}
              {!isPhone && <Gaps student={student} />}
            </span>
          </span>
        </span>
      ),
    },
    {
      key: 'no',
      title: 'NO',
      width: 48,
      phone: 'hide',
      numeric: true,
      className: 'max-xl:hidden',
      // `index` counts within the page, so `first` is added to number on through the list: the top
      // row of page 2 is 25 + 0 + 1 = 26.
      cell: (_, index) => first + index + 1,
    },
    {
      key: 'jk',
      title: 'L/P',
      phone: 'side',
      className: 'max-lg:hidden',
      cell: student => <SexBadge student={student} />,
    },
    {
      key: 'kelas',
      title: 'KELAS',
      phone: 'side',
      className: 'whitespace-nowrap',
      cell: ({ kelas }) => <Badge>{kelas ?? '-'}</Badge>,
    },
    {
      key: 'ttl',
      title: 'TTL',
      phone: 'hide',
      className: 'max-xl:hidden',
      // A missing or empty birthplace shows as "NN", so the comma always has something before it.
      cell: ({ tempat_lahir, tanggal_lahir }) => (
        <span className="block max-w-36 leading-snug">
          {tempat_lahir || 'NN'},{' '}
          <span className="whitespace-nowrap tabular-nums">{formatStudentDate(tanggal_lahir)}</span>
        </span>
      ),
    },
    {
      key: 'alamat',
      title: 'ALAMAT & DOMISILI',
      phone: 'hide',
      className: 'w-full min-w-40 max-w-0 max-[70rem]:hidden',
      // `||` gives a dash for an empty address as well as for null. The tooltip carries the full
      // text that two lines may cut off.
      cell: ({ alamat }) => (
        <span title={alamat ?? undefined} className="line-clamp-2 text-muted leading-snug">
          {alamat || '-'}
        </span>
      ),
    },
    {
      key: 'no_hp',
      title: 'NO. TELP',
      phone: 'hide',
      className: 'whitespace-nowrap tabular-nums max-lg:hidden',
      cell: ({ no_hp }) => no_hp || '-',
    },
    { key: 'aksi', title: 'AKSI', phone: 'hide', className: 'whitespace-nowrap', cell: actions },
  ];

  // The empty book is tested before the empty result, because a book without students also filters
  // to nothing but needs `begin`, not advice on searching. The active count leaves out the search,
  // and a reset keeps it: class X-1 with sex L and any origin gives ['X-1', true, false], so 2.
  // The `Pager` stores the current filter beside the page, which is what keeps that page valid.
  return (
    <>
      <FilterBar
        className="px-4 py-3 lg:px-5"
        search={
          <SearchField
            value={filter.search}
            onChange={search => change({ search })}
            placeholder="Cari NIS, Nama, HP..."
            delay={0}
            autoFocus={isDesktop}
          />
        }
        active={[filter.kelas, filter.sex !== 'Semua', filter.origin !== 'Semua'].filter(Boolean).length}
        onReset={() => onFilter({ ...ALL_STUDENTS, search: filter.search })}
        count={ticked.size > 0 && !isPhone ? `${ticked.size} dipilih` : undefined}
      >
        <Combobox
          aria-label="Kelas"
          className="max-sm:col-span-2"
          placeholder="Semua Kelas"
          options={book.classes.map(name => ({ value: name, label: `Kelas ${name}` }))}
          value={filter.kelas}
          onChange={kelas => change({ kelas })}
        />
        <CustomDropdown
          aria-label="Gender"
          options={SEXES}
          value={filter.sex}
          onChange={sex => change({ sex })}
        />
        <CustomDropdown
          aria-label="Tipe"
          options={ORIGINS}
          value={filter.origin}
          onChange={origin => change({ origin })}
        />
      </FilterBar>
      {book.students.length === 0 ? (
        <EmptyState icon={UsersRound} title="Belum ada data siswa yang tersimpan." action={begin} />
      ) : students.length === 0 ? (
        <EmptyState
          icon={Search}
          title="Siswa Tidak Ditemukan"
          text="Coba gunakan kata kunci lain untuk mencari."
        />
      ) : (
        <>
          <Table
            label="Siswa"
            rows={students.slice(first, first + PAGE_SIZE)}
            rowKey={({ id }) => id}
            rowName={({ nama }) => nama}
            columns={columns}
            // Cards have no room for a box that only the export looks at.
            ticks={isPhone ? undefined : { ticked, onChange: onTick }}
            onRowClick={student => onOpen('detail', student)}
            card={student => (
              <>
                <p className="mt-1.5 flex min-w-0 items-center gap-1.5 text-muted text-sm">
                  <MapPin className="size-4 shrink-0" />
                  <span className="truncate">{student.alamat || '-'}</span>
                  <Phone className="ml-1.5 size-4 shrink-0" />
                  <span className="shrink-0 tabular-nums">{student.no_hp || '-'}</span>
                </p>
                {actions(student)}
              </>
            )}
          />
          <Pager
            className="border-line border-t px-4 py-2 lg:px-5"
            page={page}
            pageSize={PAGE_SIZE}
            total={students.length}
            onChange={next => setPlace({ filter, page: next })}
            unit="siswa total"
          />
        </>
      )}
    </>
  );
}
