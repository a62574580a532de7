/*
 * Shows the day's discipline cases as a printable sheet and offers the same cases as a WhatsApp
 * message. The day's feed is narrowed to the selected class, and the resulting rows supply the
 * sheet, the message and the check on whether anything may be sent out. Both outputs stay disabled
 * while the feed is incomplete or being read, the letterhead is missing or no row is left. A
 * partial feed can still be previewed, with a notice and a retry button.
 */
import { MessageCircle, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { useNewest } from '@/core/backend/useNewest';
import { useBranding } from '@/core/branding/BrandingProvider';
import { hybridPrintElement } from '@/core/documents/hybridPrint';
import { PaperView, Sheet } from '@/core/documents/PaperView';
import { PrintDesk } from '@/core/documents/PrintDesk';
import { sendWhatsApp } from '@/core/documents/sendWhatsApp';
import { useLetterhead } from '@/core/documents/useLetterhead';
import { clockWithPoint } from '@/core/lib/dates';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { EmptyState } from '@/ui/EmptyState';
import { Notice } from '@/ui/Notice';
import { Panel } from '@/ui/Panel';
import { SkeletonCard } from '@/ui/Skeleton';
import { clockOf } from '../feed';
import { useTodayFeed } from '../useTodayFeed';
import {
  ALL_CLASSES,
  dailyClasses,
  dailyFileName,
  dailyMessage,
  dailyRows,
  formatRincianKejadian,
  kindAndCategory,
  longDay,
  pointsText,
} from './dailyReport';
import { PaperTable, ReportKop, ReportSignatures, ReportTitle } from './ReportParts';

/**
 * Shared by the preview and the print call, which finds the sheet by this id.
 */
const AREA = 'laporan-harian-tatib';

/**
 * Must stay in the order of the cells built for each case in the table below.
 */
const COLUMNS = [
  { title: 'No' },
  { title: 'Nama Siswa', align: 'left' },
  { title: 'Kelas' },
  { title: 'Kategori' },
  { title: 'Rincian Kejadian', align: 'left' },
  { title: 'Poin' },
  { title: 'Waktu' },
] as const;

interface LaporanHarianModalProps {
  user: SessionUser;
  /**
   * Selects the day whose feed is read.
   */
  today: string;
  onClose: () => void;
}

/** The day's cases on paper, or as a message to the staff. */
export function LaporanHarianModal({ user, today, onClose }: LaporanHarianModalProps) {
  const feed = useTodayFeed(user.id_sekolah, today);
  const kop = useLetterhead(user.id_sekolah);
  const { appName, poweredBy, appDescription } = useBranding();
  const [kelas, setKelas] = useState(ALL_CLASSES);
  // An empty list while nothing has loaded keeps the lines below simple; it also leaves `rows`
  // empty and so the buttons disabled.
  const items = feed.data ?? [];
  // Taken from all items, not from the filtered rows, so choosing one class doesn't remove the
  // others from the list. The dropdown is shown only when there is more than one option.
  const classes = dailyClasses(items);
  const rows = dailyRows(items, kelas);
  // A report that lacks a part of the day, or what was booked a minute ago, would be taken for the whole.
  const isReady = feed.isComplete && !feed.isFetching && !!kop.data && rows.length > 0;
  // Taken again on each render for the times printed on the sheet. Sharing and printing take their
  // own time at the click, so the message and the file name don't depend on when the screen was
  // last drawn.
  const now = new Date();
  // Follows the filtered rows, and goes along with both the message and the print call.
  const newest = useNewest(rows);

  // Builds the message from the same `rows` and class as the sheet, so the two cover the same
  // cases.
  const handleShareWhatsApp = () => {
    // The button needs a loaded letterhead, so in practice the fallback serves one whose school
    // name is empty.
    const school = kop.data?.namaSekolah || user.nama_sekolah;
    const message = dailyMessage({ rows, kelas, school, officer: user.nama, appName, now: new Date() });
    void sendWhatsApp(message, null, newest);
  };

  // The empty state requires a complete feed: no rows from a partial one could simply mean that
  // the cases are in the part that failed. Such a feed goes on to the preview under the notice
  // instead. The letterhead loads separately, so the sheet shows a skeleton until it is there,
  // even when the cases have already arrived.
  return (
    <Panel open onClose={onClose} size="full" title="Laporan Harian">
      <PrintDesk
        first={
          classes.length > 1 && (
            <CustomDropdown label="Kelas:" options={classes} value={kelas} onChange={setKelas} />
          )
        }
        extras={
          <Button
            icon={MessageCircle}
            title="Bagikan ke WhatsApp"
            wide
            disabled={!isReady}
            onClick={handleShareWhatsApp}
          >
            WA
          </Button>
        }
        action="PDF"
        disabled={!isReady}
        onPrint={() => void hybridPrintElement(AREA, dailyFileName(kelas, new Date()), false, newest)}
      >
        <AsyncView
          query={feed}
          loading={<SkeletonCard />}
          errorTitle="Laporan hari ini belum bisa dimuat"
          isEmpty={data => feed.isComplete && data.length === 0}
          empty={
            <EmptyState
              icon={ShieldCheck}
              title="Belum Ada Kasus"
              text="Laporan harian hari ini masih kosong."
            />
          }
        >
          {() => (
            <>
              {!feed.isComplete && (
                <Notice
                  tone="attention"
                  className="mb-4"
                  action={
                    <Button size="sm" busy={feed.isFetching} onClick={() => feed.refetch()}>
                      Coba lagi
                    </Button>
                  }
                >
                  Sebagian kasus belum bisa dimuat. Laporan dapat dibagikan setelah datanya lengkap.
                </Notice>
              )}
              {kop.data ? (
                <PaperView id={AREA}>
                  <Sheet>
                    <ReportKop kop={kop.data} user={user} />
                    <ReportTitle title="REKAPITULASI KEDISIPLINAN & TATA TERTIB HARIAN">
                      <p>Hari / Tanggal: {longDay(now)}</p>
                      <p className="text-[9pt]">
                        Total Kasus: {rows.length} • Waktu Cetak: {clockWithPoint(now)} WIB
                      </p>
                    </ReportTitle>
                    <PaperTable
                      columns={COLUMNS}
                      rows={rows.map((item, index) => [
                        index + 1,
                        item.nama,
                        item.kelas || '-',
                        kindAndCategory(item),
                        formatRincianKejadian(item),
                        pointsText(item),
                        clockOf(item.wkt),
                      ])}
                    >
                      <ReportSignatures kop={kop.data} user={user} signsAs="Petugas / Tim Kedisiplinan" />
                      <div className="mt-[6mm] break-inside-avoid border-black/50 border-t border-dashed pt-[2mm] text-center text-[8pt]">
                        <p>
                          {poweredBy} - {appDescription}
                        </p>
                        <p>Dicetak secara sistem otomatis pada {now.toLocaleString('id-ID')} WIB</p>
                      </div>
                    </PaperTable>
                  </Sheet>
                </PaperView>
              ) : (
                <SkeletonCard />
              )}
            </>
          )}
        </AsyncView>
      </PrintDesk>
    </Panel>
  );
}
