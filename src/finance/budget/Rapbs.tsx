/*
 * Compares the year's ceilings with the spending against them, for one wallet and one unit at a
 * time. A single query brings the budget lines; the two dropdowns narrow them to rows, and the
 * totals, chart, table and both exports work from that one list, so they agree with each other.
 * The editor, history, line details and PDF preview open over the page from local state.
 */
import { useQuery } from '@tanstack/react-query';
import { FileSpreadsheet, FileText, History, RotateCw, SlidersHorizontal } from 'lucide-react';
import { useMemo, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { screen } from '@/core/app/screen';
import { useNewest } from '@/core/backend/useNewest';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChartFrame } from '@/ui/ChartFrame';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { cx } from '@/ui/cx';
import { EmptyState } from '@/ui/EmptyState';
import { Figures } from '@/ui/Figures';
import { IconButton } from '@/ui/IconButton';
import { isUnread } from '@/ui/isUnread';
import { Money } from '@/ui/Money';
import { Notice } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SkeletonRows } from '@/ui/Skeleton';
import { sumOf } from '../cashbook/ledger';
import { FOUNDATION, useWallets, walletOptions } from '../cashbook/wallets';
import type { PairBarsProps } from '../charts';
import { BKUPdfPreviewModal, type FinishedPdf } from '../documents/BKUPdfPreviewModal';
import { exportPdf, exportSheet } from '../documents/exports';
import { financeKop, useFinanceLetterhead } from '../documents/financeLetterhead';
import { MenuInfoButton } from '../MenuInfoButton';
import { formatRupiah, getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import type { FinanceTabProps } from '../tabs';
import { useAnimatedNumber } from '../useAnimatedNumber';
import { BudgetTable } from './BudgetTable';
import { HistoriRevisiModal } from './HistoriRevisiModal';
import { PengaturanRapbsModal } from './PengaturanRapbsModal';
import { fetchRapbsRealisasi } from './queries';
import { RincianRealisasiModal } from './RincianRealisasiModal';
import { ALL_UNITS, type BudgetRealisationRow, filterRows } from './realisation';

/**
 * The chart code comes through a dynamic import; the static import above takes just its type, so
 * it does not pull that code into this module.
 */
const PairBars = screen<'PairBars', PairBarsProps>(() => import('../charts'), 'PairBars');

/**
 * Each key names a field of the rows, so a renamed field has to be renamed here. The legend takes
 * its names and colours from the same list.
 */
const SERIES = [
  { key: 'anggaran', name: 'Plafon Anggaran', color: '#3b82f6' },
  { key: 'realisasi', name: 'Telah Terpakai', color: '#f59e0b' },
];

/**
 * Each character other than a plain letter or digit becomes an underscore: Dana BOS and Unit 1/A
 * give RKAS_Dana_BOS_Unit_1_A. The ending is added by the caller, because its dot would be
 * replaced too.
 */
const fileName = (...parts: string[]) => ['RKAS', ...parts].join('_').replace(/[^A-Za-z0-9]/g, '_');

/** The year's ceilings against what was spent of them. */
export function RAPBS({ idSekolah }: FinanceTabProps) {
  const { dompet, unitKerja } = useWallets(idSekolah);
  const [wallet, setWallet] = useState(FOUNDATION);
  const [unit, setUnit] = useState(ALL_UNITS);
  const realisation = useQuery(fetchRapbsRealisasi(idSekolah));
  // What is printed needs the school's own heading, fetched beside the budget.
  useFinanceLetterhead(idSekolah);
  // One state for both windows, so they cannot be open together. Each is mounted on opening, which
  // lets the editor begin with a new copy of the lines every time.
  const [open, setOpen] = useState<'editor' | 'histori' | null>(null);
  const [chosen, setChosen] = useState<BudgetRealisationRow | null>(null);
  // The finished document together with what it rests on; the preview stays open while this is
  // set.
  const [preview, setPreview] = useState<FinishedPdf | null>(null);
  const close = () => setOpen(null);
  const edit = () => setOpen('editor');

  // Undefined until the first answer, and an empty list when the year has no ceilings. The two are
  // told apart below: the first shows dashes for the figures, the second the guide to setting a
  // budget.
  const all = realisation.data;
  // A wallet that the school has renamed keeps its budget. The year's first look is at the foundation's, whatever it is called.
  const wallets = [
    ...new Set([...dompet, wallet, ...(all ?? []).map(({ sumberDana }) => sumberDana || FOUNDATION)]),
  ];
  // Kept between renders while the lines and both choices stay the same, so other redraws do not
  // run the filter again and useNewest receives the same array.
  const rows = useMemo(() => filterRows(all ?? [], wallet, unit, FOUNDATION), [all, wallet, unit]);
  // Colleagues may be at work on another fund.
  const newest = useNewest(rows);
  // The totals follow the filter, not the whole year. Two ceilings of 5.000.000 and 3.000.000 with
  // 6.000.000 spent give plafon 8.000.000 and sisa 2.000.000; spending beyond the ceilings makes
  // sisa negative.
  const plafon = sumOf(rows, ({ anggaran }) => anggaran);
  const terpakai = sumOf(rows, ({ realisasi }) => realisasi);
  const sisa = plafon - terpakai;
  // Only the displayed amounts are animated. The notes and the colour below test the real plafon,
  // terpakai and sisa, so a value in passing does not set off a warning. The hooks run on every
  // render in this order, as React requires, even before the data is here.
  const shown = [useAnimatedNumber(plafon), useAnimatedNumber(terpakai), useAnimatedNumber(sisa)];

  // Built when an export is pressed, so both documents carry the rows and choices then on screen.
  // Waiting for the letterhead here keeps a report from being made without it.
  const report = async () => ({
    rows,
    wallet,
    unit,
    tahun: getActiveKodeTahunAjaran(),
    kop: await financeKop(idSekolah),
  });
  // Answers whether there is nothing to export and, if so, tells the user. The word passed in
  // completes the sentence, such as dicetak or diexport.
  const isEmpty = (what: string) => {
    if (rows.length === 0) void dialogService.fire('Kosong', `Tidak ada data RKAS untuk ${what}.`, 'info');
    return rows.length === 0;
  };
  // A true answer from isEmpty ends the expression before the export begins. Otherwise the report
  // code is loaded on demand, and the finished paper goes to the preview together with newest.
  const handleExportRkasPdf = async () =>
    isEmpty('dicetak') ||
    exportPdf(
      'Memproses PDF...',
      async () => ({
        pdf: await (await import('./budgetReport')).budgetPdf(await report()),
        name: `${fileName(wallet, unit)}.pdf`,
      }),
      paper => setPreview({ ...paper, restsOn: newest }),
    );
  // The same report goes to budgetSheet, but its outcome is handed straight to exportSheet, with
  // no preview between.
  const handleExportRkasExcel = async () =>
    isEmpty('diexport') ||
    exportSheet(async () => ({
      task: (await import('./budgetReport')).budgetSheet(await report()),
      name: `${fileName(wallet)}.xlsx`,
      restsOn: newest,
    }));

  // Kinds of emptiness are kept apart. No ceilings at all, once no fetch is running, brings the
  // guide; ceilings that exist only under another wallet or unit bring the empty chart card and a
  // table text with their number. With 12 lines in the year and none for the chosen wallet, the
  // guide stays away and the text names 12. AsyncView is therefore told to judge emptiness by the
  // filtered rows, not by the query's data.
  return (
    <Page>
      <PageHeader
        title={
          <>
            RAPBS / RKAS <MenuInfoButton menuId="rapbs" />
          </>
        }
        note="Pantau batas anggaran vs kenyataan"
        actions={
          <>
            <Button icon={History} onClick={() => setOpen('histori')}>
              HISTORI
            </Button>
            <Button icon={FileText} onClick={() => void handleExportRkasPdf()}>
              PDF
            </Button>
            <Button icon={FileSpreadsheet} onClick={() => void handleExportRkasExcel()}>
              EXCEL
            </Button>
            <Button variant="primary" icon={SlidersHorizontal} onClick={edit}>
              SETEL
            </Button>
          </>
        }
      />
      <div className="flex items-center gap-2">
        <CustomDropdown
          aria-label="Dompet"
          options={walletOptions(wallets)}
          value={wallet}
          onChange={setWallet}
          className="min-w-0 flex-1 sm:max-w-64"
        />
        <CustomDropdown
          aria-label="Unit Kerja"
          options={[ALL_UNITS, ...unitKerja]}
          value={unit}
          onChange={setUnit}
          className="min-w-0 flex-1 sm:max-w-52"
        />
        <IconButton
          icon={RotateCw}
          label="Muat Ulang Data"
          className={cx(realisation.isFetching && '[&>svg]:animate-spin')}
          onClick={() => void realisation.refetch()}
        />
      </div>
      {all?.length === 0 && !realisation.isFetching && (
        <Notice
          title={
            <>
              Alokasi Plafon Anggaran (RKAS) Belum Disetel <Badge tone="info">Panduan</Badge>
            </>
          }
        >
          <p>
            Modul ini memantau pagu batas belanja vs realisasi kas. Data saat ini masih <strong>Rp 0</strong>{' '}
            karena sekolah belum menetapkan alokasi mata anggaran tahun ini. Klik tombol di bawah untuk mulai
            menetapkan pagu pos belanja (misal: Honor Guru, ATK, Listrik, Sarpras, Kegiatan Siswa).
          </p>
          <p className="mt-1 text-xs">
            Realisasi pengeluaran di BKU akan otomatis memotong sisa anggaran di sini secara real-time.
          </p>
          <Button size="sm" onClick={edit} className="mt-3">
            Setel Plafon RKAS Sekarang
          </Button>
        </Notice>
      )}
      <Figures
        label="RAPBS / RKAS"
        amounts
        loading={!all && !isUnread(realisation)}
        figures={[
          {
            key: 'plafon',
            label: 'Plafon Anggaran',
            value: all ? <Money value={shown[0]} /> : '-',
            note: all && plafon === 0 ? 'Pagu belum disetel' : undefined,
          },
          {
            key: 'terpakai',
            label: 'Telah Terpakai',
            value: all ? <Money value={shown[1]} /> : '-',
            note: all && terpakai === 0 ? 'Belum ada belanja kas keluar' : undefined,
          },
          {
            key: 'sisa',
            label: 'Sisa Anggaran',
            value: all ? <Money value={shown[2]} tone={sisa < 0 ? 'trouble' : undefined} /> : '-',
            note: all && plafon === 0 ? 'Menunggu penetapan plafon' : undefined,
          },
        ]}
      />
      {isUnread(realisation) ? null : rows.length > 0 || !all ? (
        <ChartFrame
          title={`Kurva Serapan Anggaran (${wallet})`}
          summary={`Plafon ${formatRupiah(plafon)}, terpakai ${formatRupiah(terpakai)}`}
          height={288}
          loading={!all}
          legend={SERIES.map(({ name, color }) => ({ label: name, color }))}
        >
          <PairBars rows={rows} label="kategoriUtama" series={SERIES} scrolls />
        </ChartFrame>
      ) : (
        <Card>
          <EmptyState
            title={`Kurva Serapan Belum Aktif (${wallet})`}
            text={
              <>
                Grafik komparasi batas anggaran vs realisasi akan muncul otomatis setelah pos anggaran untuk
                sumber dana <strong>{wallet}</strong> disetel.
              </>
            }
            action={<Button onClick={edit}>Setel Plafon {wallet}</Button>}
          />
        </Card>
      )}
      <Card flush title="Tabel Realisasi RKAS">
        <div className="min-h-60 border-line border-t">
          <AsyncView
            query={realisation}
            errorTitle="Gagal memuat data RAPBS"
            loading={<SkeletonRows rows={6} />}
            isEmpty={() => rows.length === 0}
            empty={
              <EmptyState
                title={`Belum Ada Pos Anggaran untuk "${wallet}"`}
                text={
                  all && all.length > 0
                    ? `Terdapat ${all.length} pos anggaran di sumber dana/unit lain. Pos untuk dompet "${wallet}" (${unit}) belum dibuat.`
                    : 'Tentukan pagu batas anggaran belanja sekolah per kategori untuk memantau sisa saldo dan batas operasional.'
                }
                action={<Button onClick={edit}>Buka Pengaturan Pagu Anggaran</Button>}
              />
            }
          >
            {() => <BudgetTable rows={rows} onOpen={setChosen} />}
          </AsyncView>
        </div>
      </Card>
      {open === 'editor' && <PengaturanRapbsModal idSekolah={idSekolah} onClose={close} />}
      {open === 'histori' && <HistoriRevisiModal idSekolah={idSekolah} onClose={close} />}
      {chosen && <RincianRealisasiModal idSekolah={idSekolah} row={chosen} onClose={() => setChosen(null)} />}
      {preview && (
        <BKUPdfPreviewModal {...preview} title="Preview Dokumen RKAS" onClose={() => setPreview(null)} />
      )}
    </Page>
  );
}
