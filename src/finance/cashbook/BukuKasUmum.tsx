/*
 * Runs the cash book page: filters, sums, the table with its approvals, the entry forms, the
 * detail dialog and the exports. One ledger query, set by school, view, filter and page, feeds the
 * sums, the table, the pager and the balance for the closing form. View and page come from
 * useLedgerPlace; the filter and whatever dialog is open are local state, where null means closed.
 * A finished PDF, whether report or voucher, ends up in the same preview.
 */
import { useQuery } from '@tanstack/react-query';
import {
  ArrowDownLeft,
  ArrowLeftRight,
  ArrowUpRight,
  FileSpreadsheet,
  FileText,
  LockKeyhole,
} from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { lastPage } from '@/core/backend/paged';
import { messageOf } from '@/core/lib/text';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { IconButton } from '@/ui/IconButton';
import { isUnread } from '@/ui/isUnread';
import { Money } from '@/ui/Money';
import { showAmount } from '@/ui/numbers';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { PhotoViewer } from '@/ui/PhotoViewer';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { SkeletonRows } from '@/ui/Skeleton';
import { unreadChoices } from '@/ui/unreadChoices';
import { schoolYearOf } from '../budget/realisation';
import { BKUPdfPreviewModal, type FinishedPdf } from '../documents/BKUPdfPreviewModal';
import { exportPdf, exportSheet } from '../documents/exports';
import { financeKop, useFinanceLetterhead } from '../documents/financeLetterhead';
import { MenuInfoButton } from '../MenuInfoButton';
import { getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import type { FinanceTabProps } from '../tabs';
import { useAnimatedNumber } from '../useAnimatedNumber';
import { BkuDetailDialog } from './BkuDetailDialog';
import { KoreksiTransaksiModal } from './KoreksiTransaksiModal';
import { LedgerFilters } from './LedgerFilters';
import { LedgerTable } from './LedgerTable';
import { type CashBookLine, filled } from './ledger';
import { showLedger, showLedgerPage, useLedgerPlace } from './ledgerPlace';
import { MutasiDompetModal } from './MutasiDompetModal';
import { type Decision, decide, useCashBookWrite } from './mutations';
import { PemasukanModal } from './PemasukanModal';
import { PengeluaranModal } from './PengeluaranModal';
import {
  ALL,
  CASH_BOOK,
  type LedgerFilter,
  loadBkuExportRows,
  loadBkuPage,
  loadKategoriList,
  NO_FILTER,
  PAGE_SIZE,
} from './queries';
import { TutupBukuModal } from './TutupBukuModal';

/**
 * The value goes into the ledger query as it is, and BKU is also what allows corrections in the
 * detail dialog.
 */
const VIEWS = [
  { value: 'BKU', label: 'Kas Valid (Cair)' },
  { value: 'APPROVAL', label: 'Pusat Approval' },
] as const;

/**
 * The form name selects the modal at the end of the page. Whatever isn't taken out by name in
 * entryButtons, such as title, is passed to the Button as a prop, so a new field here reaches it
 * too.
 */
const ENTRIES = [
  { form: 'masuk', label: 'MASUK', icon: ArrowDownLeft, look: 'text-good' },
  { form: 'keluar', label: 'KELUAR', icon: ArrowUpRight, look: 'text-trouble' },
  { form: 'mutasi', label: 'MUTASI', icon: ArrowLeftRight, look: 'text-info' },
  {
    form: 'tutup',
    label: 'TUTUP BUKU',
    icon: LockKeyhole,
    look: 'text-muted',
    title: 'Opname Kas & Tutup Buku Harian/Bulanan',
  },
] as const;

/**
 * Typed by Decision, so a new kind of decision doesn't compile until it has its question.
 */
const QUESTIONS: Record<Decision, string> = {
  APPROVED: 'Setujui pengajuan ini?',
  REJECTED: 'Tolak pengajuan ini?',
  CAIR: 'Tandai dana telah cair dan potong saldo BKU?',
};

/** A closing question first gives the focus back to the row's button. */
const FOCUS_RETURNED_MS = 300;

/** Every name that a file of the cash book is kept under. */
const PDF_NAME = 'Laporan_BKU.pdf';

/**
 * An open end of the period gets a word: wallet "Dana BOS", all categories and only a start of
 * 2026-07-01 give "Dana BOS" and "2026-07-01 s/d Sekarang". An empty list means none of the four
 * is set, which the page uses to choose between its two empty texts.
 */
const filterNames = ({ dompet, kategori, dari, sampai }: LedgerFilter): string[] => [
  ...[dompet, kategori].filter(name => name !== ALL),
  ...(dari || sampai ? [`${dari || 'Awal'} s/d ${sampai || 'Sekarang'}`] : []),
];

/** The school's general cash book: what came and went, and what is asked for. */
export function BukuKasUmum({ idSekolah }: FinanceTabProps) {
  // The page asked for, which may lie past the end once rows have gone.
  const { view, page: wanted } = useLedgerPlace();
  const [filter, setFilter] = useState(NO_FILTER);
  // Has to ask for the wanted page: the limited one below needs the count that only this answer
  // brings.
  const ledger = useQuery(loadBkuPage(idSekolah, view, filter, wanted));
  const known = useQuery(loadKategoriList(idSekolah));
  // A fresh empty array on each render would look like a change to whatever compares it; the memo
  // keeps one until the data changes.
  const categories = useMemo(() => known.data ?? [], [known.data]);
  // What is printed needs the school's own heading, fetched beside the book.
  useFinanceLetterhead(idSekolah);

  // One value for all four forms, so two can't be open together.
  const [form, setForm] = useState<(typeof ENTRIES)[number]['form'] | null>(null);
  const [chosen, setChosen] = useState<CashBookLine | null>(null);
  // Kept apart from chosen: the detail dialog clears chosen as it closes and then sets this one,
  // and the correction form takes over with the line still in hand.
  const [corrected, setCorrected] = useState<CashBookLine | null>(null);
  const [photo, setPhoto] = useState<CashBookLine | null>(null);
  // Besides the paper it holds restsOn, the query keys its content depends on; all of it is spread
  // into the preview.
  const [preview, setPreview] = useState<FinishedPdf | null>(null);
  /** The row that a question is about. */
  const [asked, setAsked] = useState<string | null>(null);
  // The target for the focus after a decision. The span has tabIndex -1, so a script can focus it
  // but the Tab key passes it by.
  const heading = useRef<HTMLHeadingElement>(null);
  // A single mutation serves the whole table, so while one decision is pending the table is marked
  // busy for all its rows.
  const decision = useCashBookWrite(decide);

  // The zeros only stand in until the first answer. The figures and the footer check ledger.data
  // themselves and show a dash, so a missing answer isn't read as an empty book.
  const { masuk = 0, keluar = 0, count = 0 } = ledger.data ?? {};
  // The page that was open goes with its only row.
  const page = Math.min(wanted, lastPage(count, PAGE_SIZE));
  const shownIn = useAnimatedNumber(masuk);
  const shownOut = useAnimatedNumber(keluar);
  // Animated for display only. The closing form gets masuk - keluar directly, because a number
  // caught halfway would be a wrong balance.
  const shownBalance = useAnimatedNumber(masuk - keluar);
  const closeForm = () => setForm(null);
  // An older balance would be counted against for good.
  const isBalanceRead = ledger.isFetchedAfterMount && !ledger.isError && !ledger.isPlaceholderData;

  // Asks, stores, then reports. Cancelling or a failed write ends it early, and then neither the
  // success message nor the move of the focus happens.
  async function updateStatusApproval(line: CashBookLine, next: Decision) {
    // Marks the row while its question is open, so that it's plain which line is being decided.
    setAsked(line.id_trx);
    const { isConfirmed } = await dialogService.fire({
      icon: 'question',
      title: 'Konfirmasi',
      text: QUESTIONS[next],
      danger: next === 'REJECTED',
      restsOn: [],
      confirmButtonText: 'Ya, Lanjutkan',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Cleared for either answer, before the write starts; from then on the pending mutation keeps
    // the table busy.
    setAsked(null);
    if (!isConfirmed) return;
    try {
      // A mutation takes one variable, so the three arguments travel as an array. Unlike mutate,
      // mutateAsync rejects on failure, which is what brings the catch below into play.
      await decision.mutateAsync([idSekolah, line.id_trx, next]);
    } catch (error) {
      // The message isn't waited for; void only lets the function return without its promise.
      return void dialogService.fire('Error', messageOf(error), 'error');
    }
    dialogService.toast('Berhasil', 'success', 'Status berhasil diperbarui.');
    // Never the next row's button: a second Enter must not decide about a neighbour.
    setTimeout(() => heading.current?.focus(), FOCUS_RETURNED_MS);
  }

  // A function, so nothing is read until an export is asked for. It passes the filter but neither
  // view nor page: the report isn't cut to the page on screen.
  const report = async () => ({
    lines: await loadBkuExportRows(idSekolah, filter),
    filter,
    kop: await financeKop(idSekolah),
  });

  // The report code is loaded at the first export and not with the page. The milliseconds in the
  // name keep one download apart from the next.
  const handleExportExcelBku = () =>
    exportSheet(async () => ({
      task: (await import('./cashBookReport')).cashBookSheet(await report()),
      name: `Laporan_BKU_TaviNelo_${Date.now()}.xlsx`,
      restsOn: [],
    }));

  // The first function makes the paper, the second receives it and opens the preview. Its restsOn
  // names only the start of the page queries' key, so it isn't tied to one filter or page.
  const handleExportPdfBku = () =>
    exportPdf(
      'Memproses PDF...',
      async showProgress => {
        // By the screen's sums the preview tells later whether anything was entered since.
        const [book] = await Promise.all([report(), ledger.refetch()]);
        // Only the rows are used from here on; the refetch is awaited for its effect on the
        // screen, so its result is dropped.
        return {
          pdf: await (await import('./cashBookReport')).cashBookPdf(book, showProgress),
          name: PDF_NAME,
        };
      },
      paper => setPreview({ ...paper, restsOn: [[CASH_BOOK, 'halaman']] }),
    );

  // The kind is also the name of the function called in the voucher module, so both have to exist
  // there under these names and take a line and the letterhead.
  const print = (kind: 'cashVoucher' | 'cashReceipt', line: CashBookLine) =>
    exportPdf(
      kind === 'cashReceipt' ? 'Memproses Kwitansi...' : 'Memproses PDF...',
      async () => ({
        pdf: await (await import('./voucher'))[kind](line, await financeKop(idSekolah)),
        name: PDF_NAME,
      }),
      // Just checked.
      paper => setPreview({ ...paper, restsOn: [] }),
    );

  // TUTUP BUKU waits for isBalanceRead, because its form takes masuk - keluar as the book's
  // balance, and before the first answer that would be 0. The other entries don't need the balance
  // and stay open.
  const entryButtons = (
    <div className="grid grid-cols-2 gap-2 px-4 pb-3 sm:flex sm:flex-wrap lg:px-5">
      {ENTRIES.map(({ look, form: name, label, icon: IconPart, ...rest }) => (
        <Button
          key={name}
          {...rest}
          disabled={name === 'tutup' && !isBalanceRead}
          onClick={() => setForm(name)}
        >
          <IconPart className={cx('size-4.5 shrink-0', look)} aria-hidden />
          {label}
        </Button>
      ))}
    </div>
  );

  // The pager uses the limited page, and its forward button stops once page times PAGE_SIZE
  // reaches the count: with a size of 20, say, 40 rows end at page 2 and 41 at page 3. The forms
  // and dialogs are mounted only while open, so each starts afresh, whereas PhotoViewer stays
  // mounted and is closed by a null position.
  return (
    <Page>
      <PageHeader
        title={
          <>
            Buku Kas Umum <MenuInfoButton menuId="bku" />
          </>
        }
        note={`Laporan Arus Kas & Saldo Berjalan TA ${schoolYearOf(getActiveKodeTahunAjaran())}`}
      />
      <LedgerFilters
        idSekolah={idSekolah}
        categories={categories}
        error={unreadChoices(known)}
        filter={filter}
        onFilter={next => {
          setFilter(next);
          // A narrower filter may have fewer pages than the one now open, so each change of it
          // starts again at the first.
          showLedgerPage(1);
        }}
      />
      <Figures
        label="Buku Kas Umum"
        amounts
        loading={ledger.isPending && !isUnread(ledger)}
        figures={[
          { key: 'masuk', label: 'Total Pemasukan', value: ledger.data ? <Money value={shownIn} /> : '-' },
          {
            key: 'keluar',
            label: 'Total Pengeluaran',
            value: ledger.data ? <Money value={shownOut} /> : '-',
          },
          {
            key: 'saldo',
            label: 'Saldo Kas Fisik (Sistem)',
            value: ledger.data ? <Money value={shownBalance} strong /> : '-',
          },
        ]}
      />
      <SegmentedControl
        label="Tampilan"
        options={VIEWS}
        value={view}
        onChange={showLedger}
        className="max-sm:flex"
      />
      <Card
        flush
        title={
          <span ref={heading} tabIndex={-1} className="outline-none">
            Tabel Mutasi Kas
          </span>
        }
        actions={
          <>
            <IconButton
              icon={FileSpreadsheet}
              label="Ekspor Excel"
              onClick={() => void handleExportExcelBku()}
            />
            <IconButton icon={FileText} label="Ekspor PDF" onClick={() => void handleExportPdfBku()} />
          </>
        }
      >
        {entryButtons}
        <div className="min-h-100 border-line border-t">
          <AsyncView
            query={ledger}
            errorTitle="Gagal memuat Buku Kas Umum"
            loading={<SkeletonRows rows={8} />}
            isEmpty={({ lines }) => lines.length === 0}
            empty={
              view === 'BKU' && filterNames(filter).length === 0 ? (
                <EmptyState
                  title="Belum ada transaksi."
                  text="Pembayaran siswa tercatat sendiri. Catat uang lainnya lewat MASUK dan KELUAR."
                />
              ) : (
                <EmptyState title="Tidak ada transaksi yang cocok." />
              )
            }
          >
            {({ lines }) => (
              <LedgerTable
                view={view}
                lines={lines}
                asked={asked}
                isDimmed={ledger.isPlaceholderData}
                isBusy={decision.isPending || ledger.isPlaceholderData}
                onOpen={setChosen}
                onPhoto={setPhoto}
                onDecide={(line, next) => void updateStatusApproval(line, next)}
              />
            )}
          </AsyncView>
        </div>
        <footer className="flex flex-wrap items-center justify-between gap-2 border-line border-t px-4 py-2.5 text-muted text-sm tabular-nums lg:px-5">
          <span>Total {ledger.data ? showAmount(count) : '–'} transaksi</span>
          <nav
            aria-label="Halaman"
            className="flex flex-wrap items-center gap-2 max-sm:w-full max-sm:justify-between"
          >
            <Button size="sm" disabled={page === 1} onClick={() => showLedgerPage(page - 1)}>
              Sebelumnya
            </Button>
            <span aria-live="polite">Hal {page}</span>
            <Button size="sm" disabled={page * PAGE_SIZE >= count} onClick={() => showLedgerPage(page + 1)}>
              Selanjutnya
            </Button>
          </nav>
        </footer>
      </Card>

      {form === 'masuk' && (
        <PemasukanModal idSekolah={idSekolah} kategoriList={categories} onClose={closeForm} />
      )}
      {form === 'keluar' && (
        <PengeluaranModal idSekolah={idSekolah} kategoriList={categories} onClose={closeForm} />
      )}
      {form === 'mutasi' && <MutasiDompetModal idSekolah={idSekolah} onClose={closeForm} />}
      {form === 'tutup' && (
        <TutupBukuModal
          idSekolah={idSekolah}
          saldoSistem={masuk - keluar}
          filters={filterNames(filter)}
          onClose={closeForm}
        />
      )}
      {chosen && (
        <BkuDetailDialog
          idSekolah={idSekolah}
          line={chosen}
          isPosted={view === 'BKU'}
          onClose={() => setChosen(null)}
          onReceipt={line => void print('cashReceipt', line)}
          onVoucher={line => void print('cashVoucher', line)}
          onCorrect={setCorrected}
        />
      )}
      {corrected && (
        <KoreksiTransaksiModal trx={corrected} idSekolah={idSekolah} onClose={() => setCorrected(null)} />
      )}
      {preview && <BKUPdfPreviewModal {...preview} onClose={() => setPreview(null)} />}
      <PhotoViewer
        photos={photo ? [{ src: photo.foto_nota ?? '', title: filled(photo.keterangan) ?? 'Nota' }] : []}
        at={photo ? 0 : null}
        onMove={at => at === null && setPhoto(null)}
      />
    </Page>
  );
}
