/*
 * Brings the finance reports together under one choice of kind, month and year. Queries feed the
 * report on screen, and a clicked row opens in a detail panel, from which a ledger line can go on
 * to correction. Exports don't use the screen's rows: report() fetches through the query client
 * and applies the same filters, plus a school year for budget changes. The PDF ends in a preview,
 * the spreadsheet goes to exportSheet.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { FileSpreadsheet, FileText } from 'lucide-react';
import { useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { todayWib } from '@/core/lib/dates';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { Tabs } from '@/ui/Tabs';
import { KoreksiTransaksiModal } from '../cashbook/KoreksiTransaksiModal';
import type { CashBookLine } from '../cashbook/ledger';
import { fetchBkuBulanan } from '../cashbook/queries';
import { BKUPdfPreviewModal, type FinishedPdf } from '../documents/BKUPdfPreviewModal';
import { exportPdf, exportSheet } from '../documents/exports';
import { financeKop, useFinanceLetterhead } from '../documents/financeLetterhead';
import { MenuInfoButton } from '../MenuInfoButton';
import { getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import type { FinanceTabProps } from '../tabs';
import type { AuditReport } from './auditReport';
import { CashFlowReport } from './CashFlowReport';
import { CashierLog } from './CashierLog';
import { DetailInformasiModal } from './DetailInformasiModal';
import { type AuditDetailRecord, rowNow } from './detailRows';
import { ALL_OFFICERS, linesOfOfficer, postedLines, type ReportKind, walletFlows } from './flows';
import { GeneralLedger } from './GeneralLedger';
import { fetchDetektifKeuangan, fetchRevisiAnggaran } from './queries';
import { RequestList } from './RequestList';
import { RevisionList } from './RevisionList';

/**
 * The order here is the order of the tabs.
 */
const KINDS: { value: ReportKind; label: string }[] = [
  { value: 'arus_kas', label: 'Arus Kas' },
  { value: 'buku_besar', label: 'Buku Besar' },
  { value: 'audit_rkas', label: 'Audit RKAS' },
  { value: 'detektif', label: 'Detektif Keuangan' },
  { value: 'log_aktivitas', label: 'Log Kasir' },
];

/**
 * Shown while a PDF is made. The Record type makes a new kind without a text a type error.
 */
const LOADING: Record<ReportKind, string> = {
  arus_kas: 'Menyiapkan Laporan Arus Kas',
  buku_besar: 'Menyiapkan Laporan Buku Besar',
  audit_rkas: 'Menyiapkan Laporan Audit RKAS',
  detektif: 'Menyiapkan Detektif Keuangan',
  log_aktivitas: 'Menyiapkan Log Aktivitas Kasir',
};

/**
 * Two digits, '01' to '12', because the value is compared with today's month and joined into a
 * period such as '2026-03'.
 */
const MONTHS = Array.from({ length: 12 }, (_, index) => String(index + 1).padStart(2, '0'));

/** The years that are offered, and always the one that runs. */
const yearsWith = (current: string) => [...new Set(['2026', '2027', '2028', current])].sort();

/** What an auditor asks for: a month's flows and ledger, changes of the budget, open requests, who did what. */
export function LaporanAudit({ idSekolah }: FinanceTabProps) {
  // A date such as 2026-03-09 gives '2026' and '03'; the day is dropped. These set the first
  // choice only, so a month that turns while the page is open doesn't move the selection.
  const [thisYear, thisMonth] = todayWib().split('-') as [string, string];
  const [kind, setKind] = useState<ReportKind>('arus_kas');
  const [month, setMonth] = useState(thisMonth);
  const [year, setYear] = useState(thisYear);
  // Kept here and not in CashierLog, because the PDF of the log is narrowed by the same officer.
  // The choice also outlasts a change of tab or month.
  const [officer, setOfficer] = useState(ALL_OFFICERS);
  // The record as it was clicked; what the panel gets is `opened`, worked out below.
  const [detail, setDetail] = useState<AuditDetailRecord | null>(null);
  // Separate from `detail`, since the detail panel closes before the correction opens.
  const [corrected, setCorrected] = useState<CashBookLine | null>(null);
  const [preview, setPreview] = useState<FinishedPdf | null>(null);
  // What is printed needs the school's own heading, fetched beside the reports.
  useFinanceLetterhead(idSekolah);

  const client = useQueryClient();
  // Cash flow, ledger and cashier log share one month of the cash book, so moving between them
  // needs no other query.
  const isMonthly = kind !== 'audit_rkas' && kind !== 'detektif';
  const lines = useQuery({ ...fetchBkuBulanan(idSekolah, `${year}-${month}`), enabled: isMonthly });
  // Takes neither month nor year: the dropdowns don't change this list or that of the requests.
  // `enabled` holds the read back until the tab is opened.
  const revisions = useQuery({ ...fetchRevisiAnggaran(idSekolah), enabled: kind === 'audit_rkas' });
  const requests = useQuery({ ...fetchDetektifKeuangan(idSekolah), enabled: kind === 'detektif' });
  // Stays undefined until lines are there. An empty array instead would pass for a month without
  // transactions.
  const posted = useMemo(() => lines.data && postedLines(lines.data), [lines.data]);
  // The clicked record is matched again on each render with the rows as they stand, so the panel
  // can follow a correction or a new read. Lists that haven't been read are passed as undefined.
  const opened =
    detail &&
    rowNow(detail, {
      arus_kas: posted && walletFlows(posted),
      buku_besar: posted,
      audit_rkas: revisions.data,
      detektif: requests.data,
    });

  /** The open report, read for the period that its heading will name. */
  async function report(): Promise<AuditReport> {
    // Month and year are those of the render in which the button was pressed; changing a dropdown
    // during an export doesn't mix two periods. If the heading can't be fetched, the export fails
    // here, before any rows are read.
    const common = { kop: await financeKop(idSekolah), month, year };
    if (kind === 'audit_rkas') {
      // The screen shows all years; a paper holds the one that it names.
      const tahun = getActiveKodeTahunAjaran();
      // Filtered after the read, so the cached list keeps all years for the screen. For the school
      // year in `tahun`, rows of other years are left out.
      const rows = (await client.fetchQuery(fetchRevisiAnggaran(idSekolah))).filter(
        ({ tahun_ajaran }) => tahun_ajaran === tahun,
      );
      return { ...common, kind, rows, tahun };
    }
    if (kind === 'detektif')
      return { ...common, kind, rows: await client.fetchQuery(fetchDetektifKeuangan(idSekolah)) };
    // The same query options as on screen, hence the same cache entry: fetchQuery returns it while
    // it is fresh and reads again once it is stale. A failed read throws, which ends the export
    // instead of giving an empty paper.
    const all = await client.fetchQuery(fetchBkuBulanan(idSekolah, `${year}-${month}`));
    // Has to return before postedLines: the log covers lines in whatever state, the two reports
    // after it just the posted ones.
    if (kind === 'log_aktivitas') return { ...common, kind, rows: linesOfOfficer(all, officer) };
    const rows = postedLines(all);
    // Two branches, so that each kind is paired with its own type of rows.
    return kind === 'arus_kas' ? { ...common, kind, rows: walletFlows(rows) } : { ...common, kind, rows };
  }

  // The report code is loaded at the click; the import at the top is of a type and loads nothing.
  // Paper and file name come from the same content, so they can't name different periods.
  const handlePdf = () =>
    exportPdf(
      LOADING[kind],
      async showProgress => {
        const { auditPdf, fileNames } = await import('./auditReport');
        const content = await report();
        return { pdf: await auditPdf(content, showProgress), name: fileNames(content).pdf };
      },
      setPreview,
    );

  async function handleExcel() {
    // Ends with a notice before anything is fetched, as the log has no spreadsheet.
    if (kind === 'log_aktivitas')
      return void dialogService.fire(
        'Fitur Excel',
        'Fitur ekspor excel Log Aktivitas akan tersedia pada update berikutnya.',
        'info',
      );
    // The sheet's task is handed over without waiting for it here; exportSheet takes it from
    // there.
    await exportSheet(async () => {
      const { auditSheet, fileNames } = await import('./auditReport');
      const content = await report();
      return { task: auditSheet(content), name: fileNames(content).sheet, restsOn: [] };
    });
  }

  // Spreading `lines` and replacing its data keeps the loading and error state of the real query
  // while the views get posted lines. The log receives the query untouched. The ledger's key makes
  // React build it anew for another period, which puts it back on page 1. Detail, correction and
  // preview hang on their own state and not on the tab.
  return (
    <Page>
      <PageHeader
        title={
          <>
            Pusat Laporan & Audit <MenuInfoButton menuId="laporan" />
          </>
        }
        note="Laporan Keuangan Eksekutif & Pengawasan Terpusat"
        actions={
          <div className="flex gap-2 max-sm:w-full">
            <CustomDropdown
              aria-label="Bulan"
              options={MONTHS.map(value => ({ value, label: `Bulan ${value}` }))}
              value={month}
              onChange={setMonth}
              className="flex-1 sm:w-34"
            />
            <CustomDropdown
              aria-label="Tahun"
              options={yearsWith(thisYear)}
              value={year}
              onChange={setYear}
              className="flex-1 sm:w-26"
            />
          </div>
        }
      />
      <div className="flex flex-wrap items-center gap-x-4 gap-y-3">
        <Tabs
          tabs={KINDS}
          value={kind}
          onChange={setKind}
          className="min-w-0 flex-1 basis-120 max-sm:basis-full"
        />
        <div className="flex gap-2 max-sm:w-full max-sm:*:flex-1">
          <Button icon={FileText} onClick={() => void handlePdf()}>
            Unduh PDF
          </Button>
          <Button icon={FileSpreadsheet} onClick={() => void handleExcel()}>
            Unduh Excel
          </Button>
        </div>
      </div>
      {kind === 'arus_kas' && <CashFlowReport query={{ ...lines, data: posted }} onOpen={setDetail} />}
      {kind === 'buku_besar' && (
        <GeneralLedger key={`${year}-${month}`} query={{ ...lines, data: posted }} onOpen={setDetail} />
      )}
      {kind === 'audit_rkas' && <RevisionList query={revisions} onOpen={setDetail} />}
      {kind === 'detektif' && <RequestList query={requests} onOpen={setDetail} />}
      {kind === 'log_aktivitas' && <CashierLog query={lines} officer={officer} onOfficer={setOfficer} />}
      {opened && (
        <DetailInformasiModal
          record={opened}
          idSekolah={idSekolah}
          onClose={() => setDetail(null)}
          onCorrect={setCorrected}
        />
      )}
      {corrected && (
        <KoreksiTransaksiModal trx={corrected} idSekolah={idSekolah} onClose={() => setCorrected(null)} />
      )}
      {preview && <BKUPdfPreviewModal {...preview} onClose={() => setPreview(null)} />}
    </Page>
  );
}
