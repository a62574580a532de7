/*
 * Builds the summary as a PDF from the figures it is given and hands it over as a download named
 * after their day. The state behind the figures is noted first, then runExport takes the build and
 * deliver steps and the texts for loading and failure.
 */
import { look, type RestsOn } from '@/core/backend/readAnew';
import { hybridDownloadPdf } from '@/core/documents/hybridDownload';
import { fetchMasterKopConfig } from '@/core/documents/masterKop';
import { runExport } from '@/core/documents/runExport';
import type { SessionUser } from '@/core/session/sessionRecord';
import type { SummaryFigures } from './executiveSummary';

/** One sheet with the figures as they stand on the screen. */
export const downloadExecutiveSummary = (
  user: SessionUser,
  figures: SummaryFigures,
  restsOn: RestsOn,
): Promise<boolean> => {
  // The day goes on while the sheet is drawn.
  const asShown = look(restsOn);
  return runExport({
    loading: 'Menyiapkan Laporan...',
    // The drawing code is fetched only when needed, side by side with the kop config. If either
    // fails, the whole build fails.
    build: async () => {
      const [{ executiveSummary }, kop] = await Promise.all([
        import('./executiveSummary'),
        fetchMasterKopConfig(user.id_sekolah),
      ]);
      return executiveSummary(figures, kop, user.nama_sekolah);
    },
    deliver: pdf => hybridDownloadPdf(pdf, `Executive_Summary_${figures.day}.pdf`, asShown),
    failure: { title: 'Error', text: 'Gagal membuat laporan PDF. ' },
  });
};
