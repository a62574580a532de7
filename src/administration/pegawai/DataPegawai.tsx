/*
 * Shows the staff register of a school with search, filters, sorting and paging, and starts
 * everything done with it: adding, editing, pinning, removing, importing, exporting and printing.
 * One filter object drives the page query as well as the full reads for the workbook and the
 * printed list, so these follow what the user has narrowed down to. Details, form and import panel
 * each keep their own opening state beside the table. Hidden file input and tool list are shared
 * by the wide and the narrow layout.
 */
import { useQuery } from '@tanstack/react-query';
import { EllipsisVertical, FileDown, FileSpreadsheet, Plus, Printer, Upload, UsersRound } from 'lucide-react';
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { exportWorkbook } from '@/core/documents/exportWorkbook';
import { hybridPrintLater } from '@/core/documents/hybridPrint';

import { useLetterhead } from '@/core/documents/useLetterhead';
import { messageOf } from '@/core/lib/text';
import type { SessionUser } from '@/core/session/sessionRecord';
import { useSession } from '@/core/session/useSession';
import type { SheetTask } from '@/core/spreadsheet/workbookTask';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { FilterBar } from '@/ui/FilterBar';
import { IconButton } from '@/ui/IconButton';
import { Menu } from '@/ui/Menu';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Pager } from '@/ui/Pager';
import { SearchField } from '@/ui/SearchField';
import { readInitialPassword } from '../staff/newLogin';
import { useOpening } from '../useOpening';
import { toggleStaffPin } from './mutations';
import { ALL_STAFF, loadStaffPage, PAGE_SIZE, readAllStaff, type StaffFilter } from './queries';
import { askAndRemove } from './removeStaff';
import { StaffDetail } from './StaffDetail';
import { StaffForm } from './StaffForm';
import { StaffImportPanel } from './StaffImportPanel';
import { StaffTable } from './StaffTable';
import { staffListHtml } from './staffList';
import type { StaffMember } from './staffMember';
import { staffSheet, staffTemplate } from './staffSheets';
import { useStaffImport } from './useStaffImport';

/**
 * The values go into StaffFilter unchanged, and "as const" keeps them as literals so that they fit
 * its types. "all" means no narrowing, which the reset, the count of active filters and isWhole
 * rely on.
 */
const STATUS = [
  { value: 'all', label: 'Semua Status' },
  { value: 'aktif', label: 'Aktif' },
  { value: 'nonaktif', label: 'Non-Aktif' },
] as const;
const GENDER = [
  { value: 'all', label: 'Semua Gender' },
  { value: 'L', label: 'Laki-laki' },
  { value: 'P', label: 'Perempuan' },
] as const;
/**
 * Has no neutral entry, as a list is sorted one way or another; sorting is therefore not counted
 * as an active filter.
 */
const SORT = [
  { value: 'abjad_asc', label: 'Abjad (A-Z)' },
  { value: 'abjad_desc', label: 'Abjad (Z-A)' },
  { value: 'tgl_lama', label: 'Terlama Masuk' },
  { value: 'tgl_baru', label: 'Terbaru Masuk' },
] as const;

/**
 * Handles its own failure with a dialog, so the table can call it without awaiting or catching.
 */
async function pin(member: StaffMember): Promise<void> {
  try {
    await toggleStaffPin(member);
    // member is the row as it was shown before the toggle: is_pinned true means that it has just
    // been released.
    dialogService.toast(`${member.nama} ${member.is_pinned ? 'dilepas dari sematan' : 'disematkan ke atas'}`);
  } catch (error) {
    void dialogService.fire('Gagal menyematkan data', messageOf(error), 'error');
  }
}

/**
 * Shared path of the template and the data export. The task runs inside plan, so slow reading
 * belongs to the export itself and not to the time before it.
 */
async function keepWorkbook(
  loading: string,
  task: () => SheetTask | Promise<SheetTask>,
  name: string,
  failure: string,
  done: string,
) {
  // Templates and what is read for the file.
  const plan = async () => ({ task: await task(), name, restsOn: [] });
  // The success message depends on the result of exportWorkbook; the failure text is handed over
  // to it and is not shown from here.
  if (await exportWorkbook(plan, { title: 'Gagal', text: failure }, loading))
    dialogService.toast('Berhasil!', 'success', done);
}

const downloadStaffTemplate = () =>
  keepWorkbook(
    'Menyiapkan Template...',
    staffTemplate,
    'Template_Pegawai_Matrix.xlsx',
    'Gagal mengunduh template: ',
    'Template Excel berhasil diunduh.',
  );

/**
 * Waits for a session before mounting StaffRegister, whose queries need the school of the user.
 */
export function DataPegawai() {
  const user = useSession();
  return user && <StaffRegister user={user} />;
}

function StaffRegister({ user }: { user: SessionUser }) {
  const { id_sekolah } = user;
  const [filter, setFilter] = useState<StaffFilter>(ALL_STAFF);
  // Every change of the filter, the page included, asks for another query; members is therefore
  // one page, while total is the number for the pager.
  const staff = useQuery(loadStaffPage(id_sekolah, filter));
  // Tells an empty register from a search without matches: only the former gets the hint to add or
  // upload staff. Sorting is left out because it hides nobody.
  const isWhole = !filter.search.trim() && filter.status === 'all' && filter.gender === 'all';
  // Undefined until the letterhead has arrived, and printing stays disabled for that time.
  const { data: kop } = useLetterhead(id_sekolah);
  // The defaults cover the time before the first answer, when export and print have to treat the
  // list as empty.
  const { rows: members = [], total = 0 } = staff.data ?? {};
  // A null member means a new one. The object is spread into StaffForm, so its field names have to
  // match the form's props.
  const form = useOpening<{ member: StaffMember | null; initialPassword: string | null }>();
  const detail = useOpening<StaffMember>();
  const upload = useStaffImport(id_sekolah);
  const chooser = useRef<HTMLInputElement>(null);
  // Any narrowing goes back to page 1: on page 4, choosing "aktif" gives page 1 with that status,
  // since page 4 of the smaller result may not exist. The pager sets the filter directly for this
  // reason; the spread comes last, so a page within change would win.
  const narrow = (change: Partial<StaffFilter>) => setFilter(current => ({ ...current, page: 1, ...change }));
  // The initial password is only read for a new member, so editing passes null.
  const edit = (member: StaffMember) => form.open({ member, initialPassword: null });

  const add = async () =>
    // Without it somebody can still be added; the form says why there is no login.
    form.open({ member: null, initialPassword: await readInitialPassword().catch(() => null) });

  function exportStaffWorkbook() {
    // Looks at the page on screen as a quick test, without reading anything. The export below
    // reads all pages of the same filter anew.
    if (members.length === 0) {
      dialogService.toast('Tidak ada data untuk diekspor', 'warning');
      return;
    }
    // The timestamp in milliseconds keeps the names of successive exports apart.
    void keepWorkbook(
      'Menyiapkan Data Excel...',
      async () => staffSheet(await readAllStaff(id_sekolah, filter)),
      `Data_Pegawai_${Date.now()}.xlsx`,
      'Gagal mengekspor Excel: ',
      'Berhasil mengekspor data Excel dengan format rapi!',
    );
  }

  async function printStaffList() {
    await hybridPrintLater({
      loading: 'Menyiapkan daftar pegawai...',
      // Reads the full filtered list at the moment of printing instead of using members, which
      // holds at most one page. Null, for a missing letterhead or an empty list, means that there
      // is nothing to print.
      build: async () => {
        const all = await readAllStaff(id_sekolah, filter);
        return kop && all.length > 0 ? staffListHtml(kop, all) : null;
      },
      onNothing: () => dialogService.toast('Tidak ada data untuk dicetak', 'warning'),
      title: 'Data_Pegawai',
      page: 'landscape',
      failure: { title: 'Gagal', text: 'Gagal mencetak daftar pegawai: ' },
    });
  }

  // Rendered twice, as buttons on wide screens and as menu items on narrow ones, so a tool added
  // here appears in both. Labels serve as React keys and must differ.
  const tools = [
    { label: 'Unduh Template', icon: FileSpreadsheet, onSelect: downloadStaffTemplate },
    {
      label: upload.isReading ? 'Mengimpor...' : 'Upload Data',
      icon: Upload,
      disabled: upload.isReading,
      // The file input is hidden, so its picker is opened by a click through the ref.
      onSelect: () => chooser.current?.click(),
    },
    { label: 'Unduh Data', icon: FileDown, onSelect: exportStaffWorkbook },
    { label: 'Cetak', icon: Printer, disabled: !kop || members.length === 0, onSelect: printStaffList },
  ];

  return (
    <Page>
      <PageHeader
        title="Data Pegawai Non-Akun"
        note="Manajemen data staf (Satpam, Kebersihan, dll)"
        actions={
          <>
            {tools.map(({ label, onSelect, ...tool }) => (
              <Button key={label} {...tool} onClick={onSelect} className="max-lg:hidden">
                {label}
              </Button>
            ))}
            <Button variant="primary" icon={Plus} onClick={add}>
              Tambah Pegawai
            </Button>
            <Menu
              items={tools}
              trigger={
                <IconButton
                  icon={EllipsisVertical}
                  label="Impor, ekspor, dan cetak"
                  variant="quiet"
                  className="lg:hidden"
                />
              }
            />
          </>
        }
      />
      <input
        ref={chooser}
        type="file"
        hidden
        accept=".xlsx,.xls,.csv"
        aria-label="File data pegawai"
        onChange={({ currentTarget }) => {
          // Without a chosen file the list is empty and file is undefined, so no import starts.
          // The File object stays usable after the input is emptied below.
          const [file] = currentTarget.files ?? [];
          if (file) void upload.importStaffWorkbook(file);
          // Emptied, so that the same file can be chosen again.
          currentTarget.value = '';
        }}
      />
      <FilterBar
        search={
          <SearchField
            value={filter.search}
            onChange={search => narrow({ search })}
            placeholder="Cari nama, NIP/NIK..."
          />
        }
        active={Number(filter.status !== 'all') + Number(filter.gender !== 'all')}
        onReset={() => narrow({ status: 'all', gender: 'all' })}
        count={staff.data && `Total: ${total} Pegawai`}
      >
        <CustomDropdown
          aria-label="Status"
          options={STATUS}
          value={filter.status}
          onChange={status => narrow({ status })}
        />
        <CustomDropdown
          aria-label="Gender"
          options={GENDER}
          value={filter.gender}
          onChange={gender => narrow({ gender })}
        />
        <CustomDropdown
          aria-label="Urutan"
          options={SORT}
          value={filter.sort}
          onChange={sort => narrow({ sort })}
        />
      </FilterBar>
      <Card flush>
        <AsyncView
          query={staff}
          errorTitle="Gagal mengambil data pegawai"
          isEmpty={({ rows }) => rows.length === 0}
          empty={
            <EmptyState
              icon={UsersRound}
              title="Tidak ada data pegawai yang ditemukan."
              text={isWhole ? 'Tambah satu per satu, atau unggah template yang sudah diisi.' : undefined}
            />
          }
        >
          {({ rows }) => (
            <StaffTable
              members={rows}
              onOpen={detail.open}
              onPin={pin}
              onEdit={edit}
              onRemove={askAndRemove}
            />
          )}
        </AsyncView>
      </Card>
      {total > PAGE_SIZE && (
        <Pager
          page={filter.page}
          pageSize={PAGE_SIZE}
          total={total}
          numbered
          onChange={page => setFilter({ ...filter, page })}
          range={(first, last, all) => `Menampilkan ${first} hingga ${last} dari ${all} entri`}
        />
      )}
      <StaffImportPanel state={upload.state} onProceed={upload.proceed} onClose={upload.close} />
      {detail.value && (
        <StaffDetail
          member={detail.value}
          isOpen={detail.isOpen}
          onClose={detail.close}
          onEdit={() => {
            // The details are closed before the form opens, so that the two do not lie over each
            // other.
            detail.close();
            // The assertion holds because this handler exists only within the branch where
            // detail.value is set.
            edit(detail.value!);
          }}
        />
      )}
      {form.value && (
        <StaffForm key={form.key} user={user} {...form.value} isOpen={form.isOpen} onClose={form.close} />
      )}
    </Page>
  );
}
