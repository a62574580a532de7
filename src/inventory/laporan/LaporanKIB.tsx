/*
 * Loads the school's assets that are not written off and its whole mutation log, and turns them
 * into reports to preview or download as Excel files. The chosen room narrows the assets, and from
 * these come the figures and the reports, except that of the log. reportsOf works out the rows of
 * each report in advance, so the count on a card, the preview and the file rest on the same rows.
 * Assets and log must both be there before a report is shown; the list of rooms may be missing.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { Eye, FileDown, FileX } from 'lucide-react';
import { useMemo, useState } from 'react';
import { ModuleLoader } from '@/core/app/ModuleLoader';
import { supabase } from '@/core/backend/client';
import { rowsOf, supabaseFetchAll } from '@/core/backend/paged';
import { TOO_LARGE_TO_KEEP } from '@/core/backend/queryClient';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { Combobox } from '@/ui/Combobox';
import { EmptyState } from '@/ui/EmptyState';
import { ErrorState } from '@/ui/ErrorState';
import { Figures } from '@/ui/Figures';
import { IconButton } from '@/ui/IconButton';
import { Money } from '@/ui/Money';
import { showAmount } from '@/ui/numbers';
import { Page } from '@/ui/Page';
import { Panel } from '@/ui/Panel';
import { Table } from '@/ui/Table';
import { unreadChoices } from '@/ui/unreadChoices';
import { assetLocations } from '../assets/queries';
import type { InventoryTabProps } from '../tabs';
import { keepWorkbook, plainSheet, type SheetRow } from '../workbook';
import {
  KIB_CARDS,
  kibRows,
  type MutationEntry,
  masterRows,
  mutationRows,
  REPORT_COLUMNS,
  type ReportAsset,
  totalsOf,
} from './kib';

/** Read anew at every opening: the books go to authorities. */
const READ_ANEW = { ...TOO_LARGE_TO_KEEP, staleTime: 0, gcTime: 0 };

/**
 * Oldest first, with the id settling equal times, so that each reading gives the same order.
 * Written-off assets are left out by the query and so reach neither the figures nor the reports.
 */
const reportAssets = (idSekolah: string) =>
  queryOptions({
    ...READ_ANEW,
    queryKey: ['inventaris_aset_laporan', idSekolah],
    queryFn: async (): Promise<ReportAsset[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('inventaris_aset')
            .select(REPORT_COLUMNS)
            .match({ id_sekolah: idSekolah, is_dihapuskan: false })
            .order('created_at')
            .order('id'),
        ),
      ),
  });

/**
 * Newest first, the reverse of the assets, and for the whole school: no room is asked for.
 */
const wholeLog = (idSekolah: string) =>
  queryOptions({
    ...READ_ANEW,
    queryKey: ['inventaris_log_laporan', idSekolah],
    // The nested selection brings the name and code of the asset along with each entry, so the log
    // needs no second request.
    queryFn: async (): Promise<MutationEntry[]> =>
      rowsOf(
        await supabaseFetchAll(
          supabase
            .from('inventaris_log')
            .select(
              'id,created_at,aksi,kondisi_lama,kondisi_baru,lokasi_lama,lokasi_baru,nama_petugas,catatan,inventaris_aset(nama_barang,kode_inventaris)',
            )
            .eq('id_sekolah', idSekolah)
            .order('created_at', { ascending: false })
            .order('id'),
        ),
      ),
  });

/**
 * A finished table with the words around it. The keys of its rows become the column titles in the
 * preview.
 */
interface Report {
  tag: string;
  title: string;
  text: string;
  /** Above the preview and in the name of the download. */
  longTitle: string;
  /**
   * Completes the label of the download button, which shows only an icon.
   */
  downloadName: string;
  preview: string;
  /**
   * Without the extension, which download adds. It is also the React key of the card, so no two
   * reports may share it.
   */
  fileName: string;
  rows: SheetRow[];
}

/**
 * Stands for no filter. The choice falls back to it when the box is cleared.
 */
const ALL = 'semua';

/** What the school owns, in figures and as the books that authorities ask for. */
export function LaporanKIB({ user }: InventoryTabProps) {
  const { id_sekolah } = user;
  const assets = useQuery(reportAssets(id_sekolah));
  const log = useQuery(wholeLog(id_sekolah));
  // Not waited for: if the rooms cannot be read, the box for choosing shows it and the reports
  // still work for the whole school.
  const locations = useQuery(assetLocations(id_sekolah));
  const places = locations.data ?? [];
  const [room, setRoom] = useState(ALL);
  // Holds the report itself, so an open preview keeps the rows it was opened with even if the list
  // is built anew.
  const [opened, setOpened] = useState<Report | null>(null);

  // An asset without a location is counted only while all rooms are chosen.
  const inScope = useMemo(
    () => (assets.data ?? []).filter(({ id_lokasi }) => room === ALL || id_lokasi === room),
    [assets.data, room],
  );
  // Runs before the early returns below because React needs the same hooks at each render. Until
  // the data is there it works on empty lists, and that result is not shown.
  const reports = useMemo(() => reportsOf(inScope, log.data ?? []), [inScope, log.data]);
  if (assets.isPending || log.isPending) return <ModuleLoader caption="Menyiapkan data laporan..." />;
  // A report of what could not be read would say that the school owns nothing.
  const failed = [assets, log].find(({ data }) => !data);
  // Goes by missing data and not by the error, so data already read stays in use if a later
  // reading fails. When both are missing, the retry takes the assets first, and the log gets its
  // turn at the next press.
  if (failed) {
    return (
      <ErrorState
        title="Data laporan belum bisa dimuat"
        busy={failed.isFetching}
        onRetry={() => failed.refetch()}
      />
    );
  }

  const totals = totalsOf(inScope);
  // A room whose name is not found, for instance because the list of rooms failed, is called just
  // 'Ruangan'.
  const scope =
    room === ALL ? 'Semua Ruangan' : (places.find(({ id }) => id === room)?.nama_lokasi ?? 'Ruangan');
  // The figure for repairs adds light and heavy damage: 4 and 1 show as 5. It is highlighted only
  // above zero.
  return (
    <Page>
      <Figures
        label="Ringkasan laporan"
        figures={[
          { key: 'unit', label: 'Total Unit', value: totals.total.toLocaleString('id') },
          { key: 'baik', label: 'Kondisi Baik', value: totals.good.toLocaleString('id') },
          {
            key: 'rusak',
            label: 'Perlu Perbaikan',
            value: (totals.light + totals.heavy).toLocaleString('id'),
            tone: totals.light + totals.heavy > 0 ? 'attention' : undefined,
          },
          { key: 'nilai', label: 'Estimasi Nilai', value: <Money value={totals.value} /> },
        ]}
      />
      <div className="flex flex-wrap items-center justify-between gap-3">
        <div>
          <h2 className="text-base">Kartu Inventaris Barang (KIB) & Ekspor</h2>
          <p className="text-muted text-sm">Cakupan aktif: {scope}</p>
        </div>
        <Combobox
          aria-label="Filter Ruangan Laporan"
          options={[
            { value: ALL, label: 'Semua Ruangan' },
            ...places.map(({ id, nama_lokasi }) => ({ value: id, label: nama_lokasi })),
          ]}
          error={unreadChoices(locations)}
          value={room}
          onChange={next => setRoom(next ?? ALL)}
          className="w-full sm:w-64"
        />
      </div>
      <div className="grid gap-4 sm:grid-cols-2 lg:grid-cols-3 lg:gap-5">
        {reports.map(report => (
          <ReportCard key={report.fileName} report={report} onOpen={() => setOpened(report)} />
        ))}
      </div>
      {opened && (
        <ReportPreviewDialog
          report={opened}
          // The log is that of the whole school, whatever room is chosen.
          scope={room === ALL || opened.tag === 'Log' ? null : scope}
          onClose={() => setOpened(null)}
        />
      )}
    </Page>
  );
}

/**
 * The cards from KIB_CARDS come first, then the log and the master data. Only the log is built
 * without the assets, which is why a chosen room does not change it. Its tag 'Log' is compared
 * above to leave the room out of the preview, so both places must change together.
 */
function reportsOf(assets: readonly ReportAsset[], log: readonly MutationEntry[]): Report[] {
  // Goes into the file names only; it does not limit the rows to that year.
  const year = new Date().getFullYear();
  return [
    ...KIB_CARDS.map(card => ({
      tag: card.code,
      title: card.title,
      text: card.desc,
      longTitle: card.modalTitle,
      downloadName: card.modalTitle,
      preview: 'Pratinjau',
      fileName: `Laporan_${card.key}_${year}`,
      rows: kibRows(assets, card),
    })),
    {
      tag: 'Log',
      title: 'Buku Mutasi & Kerja',
      text: 'Riwayat mutasi, perbaikan, dan perpindahan seluruh barang.',
      longTitle: 'Buku Laporan Mutasi & Pekerjaan',
      downloadName: 'Buku Mutasi',
      preview: 'Pratinjau Log',
      fileName: `Laporan_Mutasi_${year}`,
      rows: mutationRows(log),
    },
    {
      tag: 'Master',
      title: 'Seluruh Master Data',
      text: 'Ekspor ringkasan master data seluruh aset yang terdaftar.',
      longTitle: 'Master Data Seluruh Aset',
      downloadName: 'Master Data',
      preview: 'Pratinjau',
      fileName: 'Data_Master_Aset',
      rows: masterRows(assets),
    },
  ];
}

/**
 * Writes the rows as they stand in the report, without reading anything again.
 */
const download = ({ rows, fileName }: Report) =>
  keepWorkbook(plainSheet('Laporan', rows), `${fileName}.xlsx`);

function ReportCard({ report, onOpen }: { report: Report; onOpen: () => void }) {
  // An empty report can still be opened, where the dialog says that there is no data, but it
  // cannot be downloaded.
  const isEmpty = report.rows.length === 0;
  return (
    <Card className="flex flex-col">
      <div className="flex items-center justify-between gap-2">
        <Badge tone="accent">{report.tag}</Badge>
        <span className="text-muted text-sm tabular-nums">{report.rows.length} baris</span>
      </div>
      <h3 className="mt-3 text-base">{report.title}</h3>
      <p className="mt-0.5 flex-1 text-muted text-sm">{report.text}</p>
      <div className="mt-4 flex gap-2">
        <Button icon={Eye} onClick={onOpen} className="flex-1">
          {report.preview}
        </Button>
        <IconButton
          icon={FileDown}
          label={`Unduh Excel ${report.downloadName}`}
          title={isEmpty ? 'Data kosong' : 'Unduh Excel'}
          variant="quiet"
          disabled={isEmpty}
          onClick={() => download(report)}
        />
      </div>
    </Card>
  );
}

/**
 * Compared with the column titles, so these words must match the keys of the rows exactly.
 */
const LONG = ['Catatan', 'Keterangan'];

interface ReportPreviewDialogProps {
  report: Report;
  /** The chosen room; null for all. */
  scope: string | null;
  onClose: () => void;
}

/**
 * Shows a report as a table whose columns come from the keys of its first row. A key found only in
 * later rows would get no column.
 */
function ReportPreviewDialog({ report, scope, onClose }: ReportPreviewDialogProps) {
  const { rows, longTitle } = report;
  // The first row also decides which columns are numeric: with No 1 and Harga 2500000, Harga is
  // numeric, while No is excepted by its title. Without rows there are no columns, and the empty
  // state is shown instead.
  const columns = useMemo(
    () =>
      Object.keys(rows[0] ?? {}).map(title => ({
        key: title,
        title,
        numeric: typeof rows[0]?.[title] === 'number' && title !== 'No',
        // Codes break at their hyphens otherwise; only remarks are long enough to need it.
        className: LONG.includes(title) ? 'min-w-64' : 'whitespace-nowrap',
        // A missing price passes through Number: null becomes 0 and is shown as an amount. In
        // other columns null or undefined gives a dash, while 0 and empty text stay as they are.
        cell: (row: SheetRow) =>
          title === 'Harga' ? showAmount(Number(row[title])) : String(row[title] ?? '-'),
      })),
    [rows],
  );
  // The table tells its rows apart by No, so that number must be present and unique within a
  // report.
  return (
    <Panel
      open
      onClose={onClose}
      size="xl"
      flush
      title={`Pratinjau: ${longTitle}`}
      note={`${rows.length} baris data${scope ? ` • ${scope}` : ''}`}
      footer={
        <>
          <Button onClick={onClose}>Tutup</Button>
          <Button
            variant="primary"
            icon={FileDown}
            disabled={rows.length === 0}
            onClick={() => {
              // The dialog closes at once and does not wait for the file. The download still has
              // its rows, as it works on the report passed to it.
              onClose();
              void download(report);
            }}
          >
            Unduh Excel (.xlsx)
          </Button>
        </>
      }
    >
      {rows.length === 0 ? (
        <EmptyState
          icon={FileX}
          title="Data Laporan Kosong"
          text={`Belum ada data untuk ${longTitle}${scope ? ` di ${scope}` : ''}.`}
        />
      ) : (
        <Table
          label={longTitle}
          phone="scroll"
          columns={columns}
          rows={rows}
          rowKey={row => row.No as number}
        />
      )}
    </Panel>
  );
}
