/*
 * Shows the archive of students who have left, in two tabs, with search, class filter, paging,
 * Excel export and actions for each row. One filter object drives the table and the export, while
 * the class choices follow its tab alone. Changing the filter goes through narrow, which also
 * returns to page one; the pager changes the page alone. Row actions print a letter, reactivate or
 * delete a student, or put an alumnus into state, which opens TracerPanel. What belongs to a
 * person, such as the kind of letter, is decided by the row's own status and not by the open tab.
 */
import { useQuery } from '@tanstack/react-query';
import { Briefcase, FileSpreadsheet, Inbox, Printer, Trash2, Undo2 } from 'lucide-react';
import { useState } from 'react';
import { queryClient } from '@/core/backend/queryClient';
import { useNewest } from '@/core/backend/useNewest';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { hybridPrintHtml } from '@/core/documents/hybridPrint';
import { runExport } from '@/core/documents/runExport';
import { useLetterhead } from '@/core/documents/useLetterhead';
import { classAsWritten } from '@/core/lib/classNames';
import { writtenClasses } from '@/core/lib/kelasUtils';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import { generateExcelInWorker } from '@/core/spreadsheet/excelWorker';
import { headStyles } from '@/core/spreadsheet/importSheet';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { EmptyState } from '@/ui/EmptyState';
import { FilterBar } from '@/ui/FilterBar';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Pager } from '@/ui/Pager';
import { Person } from '@/ui/Person';
import { RowActions } from '@/ui/RowActions';
import { SearchField } from '@/ui/SearchField';
import { Table } from '@/ui/Table';
import { Tabs } from '@/ui/Tabs';
import { unreadChoices } from '@/ui/unreadChoices';
import { useIsPhone } from '@/ui/useMediaQuery';
import { askAndDo } from '../askAndDo';
import { deleteStudentPermanently } from '../deleteStudentPermanently';
import { ARCHIVE, halfOf } from './archive';
import { certificateHtml } from './certificate';
import { reactivateStudent } from './mutations';
import {
  type ArchivedStudent,
  type ArchiveFilter,
  archivedClasses,
  archivedStudents,
  PAGE_SIZE,
  readArchive,
} from './queries';
import { TracerPanel } from './TracerPanel';

/**
 * Built once from ARCHIVE, so that a tab's label is changed there. The literal tuple fixes the
 * order of the tabs and keeps their values typed as ArchiveTab.
 */
const TABS = (['alumni', 'mutasi'] as const).map(value => ({ value, label: ARCHIVE[value].label }));

/**
 * Without a session nothing is drawn. The split also lets Archive call its hooks unconditionally
 * with a user that is there.
 */
export function ArsipMutasi() {
  const user = useSession();
  return user && <Archive user={user} />;
}

/**
 * Takes the filter but no page number, so the file doesn't depend on the page that is on screen.
 * Tab, class and search text all go into readArchive.
 */
const exportArchiveExcel = (idSekolah: string, filter: ArchiveFilter) =>
  runExport({
    loading: 'Menyiapkan Data Excel...',
    // Sheet name and head colour come from the filter's tab, so the two halves give differently
    // named and coloured sheets.
    build: async showProgress => {
      const { sheet: sheetName, headColour } = ARCHIVE[filter.tab];
      const students = await readArchive(idSekolah, filter);
      const columns = [
        { header: 'NO', key: 'no', width: 5 },
        { header: 'NIS', key: 'nis', width: 15 },
        { header: 'NAMA LENGKAP', key: 'nama', width: 35 },
        { header: 'KELAS TERAKHIR', key: 'kelas', width: 15 },
        { header: 'STATUS', key: 'status', width: 15 },
        { header: 'NO. HP', key: 'no_hp', width: 20 },
        { header: 'ALAMAT', key: 'alamat', width: 45 },
      ];
      // The property names must match the keys of the columns above. The running number starts at
      // 1 and follows the order in which readArchive returns the students. A missing or empty
      // phone number or address becomes a dash.
      const rows = students.map(({ nis, nama, kelas, status, no_hp, alamat }, index) => ({
        no: index + 1,
        nis,
        nama,
        kelas,
        status,
        no_hp: no_hp || '-',
        alamat: alamat || '-',
      }));
      // The column count is taken from the list, now seven, so the head's styling follows when a
      // column is added or removed.
      const styles = headStyles(1, columns.length, headColour);
      const sheet = { sheetName, columns, rows, styles, freezeRow: 1 };
      return generateExcelInWorker(sheet, showProgress);
    },
    // The time in milliseconds gives exports made one after the other different names, as in
    // Arsip_alumni_ followed by the number.
    deliver: file => hybridDownloadBlob(file, `Arsip_${filter.tab}_${Date.now()}.xlsx`, []),
    failure: { title: 'Error', text: 'Gagal mengekspor data: ' },
  });

/**
 * The typed class is compared with the classes already written in this school before it is stored,
 * so that classAsWritten can settle its spelling. If that list can't be fetched, fetchQuery throws
 * and reactivateStudent isn't reached.
 */
const askToReactivate = (idSekolah: string, student: ArchivedStudent) =>
  askAndDo(
    {
      title: 'Aktifkan Kembali?',
      html: (
        <>
          Siswa <b>{student.nama}</b> akan dikembalikan ke status <b>Aktif</b>. Pilih kelas tujuan untuk siswa
          ini:
        </>
      ),
      input: 'text',
      inputPlaceholder: 'Contoh: XI-IPA-1',
      // An empty answer gets the message; null stands for an accepted one.
      inputValidator: kelas => (kelas ? null : 'Kelas wajib diisi'),
      confirmButtonText: 'Aktifkan Kembali',
    },
    async kelas =>
      reactivateStudent(
        idSekolah,
        student,
        classAsWritten(kelas, await queryClient.fetchQuery(writtenClasses(idSekolah))),
      ),
    { title: 'Berhasil', text: 'Siswa telah kembali Aktif dan masuk ke Buku Induk.' },
  );

/**
 * The action itself takes no notice of the typed word. The validator is the one place here that
 * asks for it, so it has to stay if the dialog is changed.
 */
const deleteArchivedStudent = (idSekolah: string, student: ArchivedStudent) =>
  askAndDo(
    {
      title: 'Hapus Permanen?',
      icon: 'warning',
      danger: true,
      restsOn: [],
      html: (
        <>
          Data <b>{student.nama}</b> akan terhapus selamanya. Ketik <b className="text-trouble">HAPUS</b>{' '}
          untuk melanjutkan.
        </>
      ),
      input: 'text',
      inputLabel: 'Ketik HAPUS',
      // The comparison is exact: "hapus" in small letters is refused with the message.
      inputValidator: word => (word === 'HAPUS' ? null : 'Ketik HAPUS dengan huruf kapital'),
      confirmButtonText: 'Hapus Permanen',
    },
    () => deleteStudentPermanently(idSekolah, student),
    { title: 'Terhapus', text: 'Data arsip telah dihapus permanen.' },
  );

/**
 * Holds the state of the whole page: filter, wanted page and the alumnus whose panel is open. The
 * list itself lives in the query, not in state.
 */
function Archive({ user }: { user: SessionUser }) {
  const idSekolah = user.id_sekolah;
  const [filter, setFilter] = useState<ArchiveFilter>({ tab: 'alumni', kelas: null, search: '' });
  // The page that is asked for. The one handed to the pager comes back with the rows, so number
  // and rows belong together even when the two differ.
  const [wantedPage, setPage] = useState(1);
  // Doubles as the switch of the tracer panel: a student opens it, null closes it.
  const [alumnus, setAlumnus] = useState<ArchivedStudent | null>(null);
  const { tab, kelas, search } = filter;
  const query = useQuery(archivedStudents(idSekolah, filter, wantedPage));
  // Until the first answer there are no rows, a total of 0 and page 1, so the code below needs no
  // checks for missing data.
  const { rows: students = [], total = 0, page = 1 } = query.data ?? {};
  // Depends on the tab but not on search or chosen class, so choosing one class doesn't shrink the
  // list to choose from.
  const classes = useQuery(archivedClasses(idSekolah, tab));
  const { data: kop } = useLetterhead(idSekolah);
  const isPhone = useIsPhone();
  const { tone } = ARCHIVE[tab];
  /** Whatever narrows the list begins on its first page. */
  const narrow = (part: Partial<ArchiveFilter>) => {
    // Merges the part into the latest filter, so whatever isn't named stays: a change of tab keeps
    // the class and the search text. React batches both updates in an event handler, so the new
    // filter isn't requested with the old page number.
    setFilter(current => ({ ...current, ...part }));
    setPage(1);
  };

  // Gives a function for reading the rows as they are later, where students would be those of the
  // render in which the button was pressed.
  const newest = useNewest(students);
  // Does nothing without a letterhead. The kind of letter follows the status: a row with "Lulus"
  // gets the graduate's letter even if the other tab has just been opened. The row is looked up
  // again by id, because a refetch may bring a new object for the same student, and gives
  // undefined once it has gone from the list.
  const printArchiveCertificate = (student: ArchivedStudent) =>
    kop &&
    hybridPrintHtml(
      certificateHtml(student, halfOf(student), kop),
      `Dokumen_Resmi_${student.nama}`,
      false,
      true,
      { restsOn: () => newest().find(({ id }) => id === student.id) },
    );

  // Used by both the table's last column and the phone's card, so an action added here appears in
  // both. For somebody with the status "Pindah" the first entry is false instead of an action, as
  // only alumni have a tracer study.
  const actions = (student: ArchivedStudent) => (
    <RowActions
      labelled={isPhone}
      className={isPhone ? 'relative z-1 -mx-4 mt-2.5 -mb-3' : undefined}
      actions={[
        halfOf(student) === 'alumni' && {
          label: isPhone ? 'Tracer' : 'Tracer Study',
          icon: Briefcase,
          // Keeps the whole row, as the panel needs name, class and nis.
          onClick: () => setAlumnus(student),
        },
        {
          label: isPhone ? 'Surat' : 'Cetak Surat/Transkrip',
          icon: Printer,
          // Without the letterhead it would be no letter.
          disabled: !kop,
          // The closure holds this render's letterhead, the same one that decided whether the
          // button is enabled.
          onClick: () => printArchiveCertificate(student),
        },
        {
          label: isPhone ? 'Aktifkan' : 'Aktifkan Kembali',
          icon: Undo2,
          onClick: () => askToReactivate(idSekolah, student),
        },
        {
          label: isPhone ? 'Hapus' : 'Hapus Permanen',
          icon: Trash2,
          danger: true,
          onClick: () => deleteArchivedStudent(idSekolah, student),
        },
      ]}
    />
  );

  // Tabs, search and class call narrow because each changes which rows match; the pager calls
  // setPage directly, since turning a page must leave the filter as it is. The total is shown only
  // once there is data, so no false 0 appears while the first page loads.
  return (
    <Page>
      <PageHeader
        title="Arsip Mutasi & Alumni"
        note="Pusat data historis, tracer study, & dokumen pasca-sekolah."
        actions={
          <Button icon={FileSpreadsheet} onClick={() => exportArchiveExcel(idSekolah, filter)}>
            Unduh Excel
          </Button>
        }
      />
      <Card flush>
        <Tabs
          tabs={TABS}
          value={tab}
          onChange={next => narrow({ tab: next })}
          className="px-4 pt-1 lg:px-5"
        />
        <FilterBar
          className="px-4 py-3 lg:px-5"
          search={
            <SearchField
              value={search}
              onChange={text => narrow({ search: text })}
              placeholder={`Cari ${tab}...`}
            />
          }
          active={kelas ? 1 : 0}
          count={
            query.data && (
              <>
                Total Data <b className="text-ink">{total}</b>
              </>
            )
          }
        >
          <Combobox
            aria-label="Kelas"
            placeholder="Semua Kelas"
            options={classes.data ?? []}
            error={unreadChoices(classes)}
            value={kelas}
            onChange={next => narrow({ kelas: next })}
          />
        </FilterBar>
        <AsyncView query={query} errorTitle="Arsip belum bisa dimuat">
          {() =>
            students.length === 0 ? (
              <EmptyState
                icon={Inbox}
                title="Tidak Ada Data"
                text={`Belum ada arsip ${tab} yang tersimpan atau cocok dengan pencarian.`}
              />
            ) : (
              <>
                <Table
                  label={ARCHIVE[tab].label}
                  rows={students}
                  rowKey={({ id }) => id}
                  columns={[
                    {
                      key: 'siswa',
                      title: 'Info Siswa',
                      className: 'w-full',
                      cell: ({ nama, nis }) => <Person name={nama} note={`NIS: ${nis}`} />,
                    },
                    {
                      key: 'kelas',
                      title: 'Kelas Terakhir',
                      phone: 'side',
                      className: 'whitespace-nowrap',
                      // Only null or undefined becomes a dash here; an empty string would stay
                      // empty.
                      cell: student => student.kelas ?? '-',
                    },
                    {
                      key: 'status',
                      title: 'Status & Kontak',
                      className: 'whitespace-nowrap',
                      // Here an empty number counts as missing, too, and is replaced by the words.
                      // The badge's colour is that of the open tab.
                      cell: ({ status, no_hp }) => (
                        <>
                          <Badge tone={tone}>{status}</Badge>
                          <span className="ml-2 text-muted tabular-nums">{no_hp || 'No. HP Kosong'}</span>
                        </>
                      ),
                    },
                    {
                      key: 'aksi',
                      title: 'Aksi Administrator',
                      className: 'whitespace-nowrap',
                      cell: actions,
                    },
                  ]}
                  card={student => (
                    <>
                      <p className="mt-2 flex items-center gap-2 text-muted text-sm tabular-nums">
                        <Badge tone={tone}>{student.status}</Badge>
                        {student.no_hp || '-'}
                      </p>
                      {actions(student)}
                    </>
                  )}
                />
                <Pager
                  className="border-line border-t px-4 py-2 lg:px-5"
                  page={page}
                  pageSize={PAGE_SIZE}
                  total={total}
                  onChange={setPage}
                  unit="data"
                />
              </>
            )
          }
        </AsyncView>
      </Card>
      <TracerPanel user={user} alumnus={alumnus} onClose={() => setAlumnus(null)} />
    </Page>
  );
}
