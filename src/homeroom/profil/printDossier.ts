/*
 * Prints a student's sheet through hybridPrintLater, which gets a builder for the HTML, the file
 * title and the caller's restsOn.
 */
import type { RestsOn } from '@/core/backend/readAnew';
import { hybridPrintLater } from '@/core/documents/hybridPrint';
import { fetchMasterKopConfig } from '@/core/documents/masterKop';
import type { DossierFacts } from './dossierHtml';

export function handlePrintDossier(facts: DossierFacts, restsOn: RestsOn): Promise<void> {
  const { student, teacher } = facts;
  return hybridPrintLater({
    loading: 'Menyiapkan dokumen...',
    // The letterhead and the sheet's code load side by side, and the dynamic import keeps
    // dossierHtml out of the way until something is printed.
    build: async () => {
      const [kop, { dossierHtml }] = await Promise.all([
        fetchMasterKopConfig(teacher.id_sekolah),
        import('./dossierHtml'),
      ]);
      return dossierHtml(facts, kop);
    },
    onNothing: () => undefined,
    title: `Profil_Siswa_${student.nis}_${student.nama.replace(/\s+/g, '_')}`,
    page: 'portrait',
    restsOn,
    failure: { title: 'Gagal Mencetak', text: '' },
  });
}
