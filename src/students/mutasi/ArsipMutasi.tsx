import { useQuery } from '@tanstack/react-query';
import { Briefcase, FileSpreadsheet, Inbox, Printer, Trash2, Undo2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { queryClient } from '@/core/backend/queryClient';
import { hybridDownloadBlob } from '@/core/documents/hybridDownload';
import { hybridPrintHtml } from '@/core/documents/hybridPrint';
import { masterKop } from '@/core/documents/masterKop';
import { runExport } from '@/core/documents/runExport';
import { writtenClasses } from '@/core/lib/classes';
import { classAsWritten, sortedClasses } from '@/core/lib/classNames';
import { plain } from '@/core/lib/text';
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
import { useIsPhone } from '@/ui/useMediaQuery';
import { askAndDo } from '../askAndDo';
import { deleteStudent } from '../deleteStudent';
import { ARCHIVE, type ArchiveTab } from './archive';
import { certificateHtml } from './certificate';
import { reactivateStudent } from './mutations';
import { type ArchivedStudent, archivedStudents } from './queries';
import { TracerPanel } from './TracerPanel';

const PAGE_SIZE = 25;
const TABS = (['alumni', 'mutasi'] as const).map(value => ({ value, label: ARCHIVE[value].label }));

export function ArsipMutasi() {
  const user = useSession();
  return user && <Archive user={user} />;
}

const exportArchiveExcel = (tab: ArchiveTab, students: readonly ArchivedStudent[]) =>
  runExport({
    loading: 'Menyiapkan Data Excel...',
    build: showProgress => {
      const columns = [
        { header: 'NO', key: 'no', width: 5 },
        { header: 'NIS', key: 'nis', width: 15 },
        { header: 'NAMA LENGKAP', key: 'nama', width: 35 },
        { header: 'KELAS TERAKHIR', key: 'kelas', width: 15 },
        { header: 'STATUS', key: 'status', width: 15 },
        { header: 'NO. HP', key: 'no_hp', width: 20 },
        { header: 'ALAMAT', key: 'alamat', width: 45 },
      ];
      const rows = students.map(({ nis, nama, kelas, status, no_hp, alamat }, index) => ({
        ...{ no: index + 1, nis, nama, kelas, status },
        ...{ no_hp: no_hp || '-', alamat: alamat || '-' },
      }));
      const styles = headStyles(1, columns.length, ARCHIVE[tab].headColour);
      const sheet = { sheetName: ARCHIVE[tab].sheet, columns, rows, styles, freezeRow: 1 };
      return generateExcelInWorker(sheet, showProgress);
    },
    deliver: file => hybridDownloadBlob(file, `Arsip_${tab}_${Date.now()}.xlsx`),
    failure: { title: 'Error', text: 'Gagal mengekspor data: ' },
  });

const askToReactivate = (idSekolah: string, { id, nama }: ArchivedStudent) =>
  askAndDo(
    {
      title: 'Aktifkan Kembali?',
      html: (
        <>
          Siswa <b>{nama}</b> akan dikembalikan ke status <b>Aktif</b>. Pilih kelas tujuan untuk siswa ini:
        </>
      ),
      input: 'text',
      inputPlaceholder: 'Contoh: XI-IPA-1',
      inputValidator: kelas => (kelas ? null : 'Kelas wajib diisi'),
      confirmButtonText: 'Aktifkan Kembali',
    },
    async kelas =>
      reactivateStudent(
        idSekolah,
        id,
        classAsWritten(kelas, await queryClient.fetchQuery(writtenClasses(idSekolah))),
      ),
    { title: 'Berhasil', text: 'Siswa telah kembali Aktif dan masuk ke Buku Induk.' },
  );

const deleteArchivedStudent = (idSekolah: string, { id, nama }: ArchivedStudent) =>
  askAndDo(
    {
      title: 'Hapus Permanen?',
      icon: 'warning',
      danger: true,
      html: (
        <>
          Data <b>{nama}</b> akan terhapus selamanya. Ketik <b className="text-trouble">HAPUS</b> untuk
          melanjutkan.
        </>
      ),
      input: 'text',
      inputLabel: 'Ketik HAPUS',
      inputValidator: word => (word === 'HAPUS' ? null : 'Ketik HAPUS dengan huruf kapital'),
      confirmButtonText: 'Hapus Permanen',
    },
    () => deleteStudent(idSekolah, id),
    { title: 'Terhapus', text: 'Data arsip telah dihapus permanen.' },
  );

function Archive({ user }: { user: SessionUser }) {
  const idSekolah = user.id_sekolah;
  const [tab, setTab] = useState<ArchiveTab>('alumni');
  const [kelas, setKelas] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  const [page, setPage] = useState(1);
  const [alumnus, setAlumnus] = useState<ArchivedStudent | null>(null);
  const query = useQuery(archivedStudents(idSekolah, tab));
  const { data: kop } = useQuery(masterKop(idSekolah));
  const isPhone = useIsPhone();
  const { tone } = ARCHIVE[tab];

  const students = useMemo(() => {
    const wanted = plain(search);
    return (query.data ?? []).filter(
      student =>
        (!kelas || student.kelas === kelas) &&
        [student.nama, student.nis, student.kelas].join('\n').toLowerCase().includes(wanted),
    );
  }, [query.data, kelas, search]);
  const shownPage = Math.min(page, Math.max(1, Math.ceil(students.length / PAGE_SIZE)));
  /** Whatever narrows the list begins on its first page. */
  const narrow =
    <T,>(set: (value: T) => void) =>
    (value: T) => {
      set(value);
      setPage(1);
    };

  const printArchiveCertificate = (student: ArchivedStudent) =>
    kop && hybridPrintHtml(certificateHtml(student, tab, kop), `Dokumen_Resmi_${student.nama}`);

  const actions = (student: ArchivedStudent) => (
    <RowActions
      labelled={isPhone}
      className={isPhone ? 'relative z-1 -mx-4 mt-2.5 -mb-3' : undefined}
      actions={[
        tab === 'alumni' && {
          label: isPhone ? 'Tracer' : 'Tracer Study',
          icon: Briefcase,
          onClick: () => setAlumnus(student),
        },
        {
          label: isPhone ? 'Surat' : 'Cetak Surat/Transkrip',
          icon: Printer,
          // Without the letterhead it would be no letter.
          disabled: !kop,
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

  return (
    <Page>
      <PageHeader
        title="Arsip Mutasi & Alumni"
        note="Pusat data historis, tracer study, & dokumen pasca-sekolah."
        actions={
          <Button icon={FileSpreadsheet} onClick={() => exportArchiveExcel(tab, students)}>
            Unduh Excel
          </Button>
        }
      />
      <Card flush>
        <Tabs tabs={TABS} value={tab} onChange={narrow(setTab)} className="px-4 pt-1 lg:px-5" />
        <FilterBar
          className="px-4 py-3 lg:px-5"
          search={
            <SearchField
              value={search}
              onChange={narrow(setSearch)}
              placeholder={`Cari ${tab}...`}
              delay={0}
            />
          }
          active={kelas ? 1 : 0}
          count={
            query.data && (
              <>
                Total Data <b className="text-ink">{students.length}</b>
              </>
            )
          }
        >
          <Combobox
            aria-label="Kelas"
            placeholder="Semua Kelas"
            options={sortedClasses((query.data ?? []).map(student => student.kelas))}
            value={kelas}
            onChange={narrow(setKelas)}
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
                  rows={students.slice((shownPage - 1) * PAGE_SIZE, shownPage * PAGE_SIZE)}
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
                      cell: student => student.kelas ?? '-',
                    },
                    {
                      key: 'status',
                      title: 'Status & Kontak',
                      className: 'whitespace-nowrap',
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
                  page={shownPage}
                  pageSize={PAGE_SIZE}
                  total={students.length}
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
