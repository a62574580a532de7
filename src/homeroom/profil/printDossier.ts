import type { RestsOn } from '@/core/backend/readAnew';
import { fetchMasterKopConfig } from '@/core/documents/masterKop';
import { type DossierFacts, dossierHtml } from './dossierHtml';

export async function handlePrintDossier(facts: DossierFacts, restsOn: RestsOn): Promise<void> {
  const { student, teacher } = facts;
  const [kop, { hybridPrintHtml }] = await Promise.all([
    fetchMasterKopConfig(teacher.id_sekolah),
    import('@/core/documents/hybridPrint'),
  ]);
  const title = `Profil_Siswa_${student.nis}_${student.nama.replace(/\s+/g, '_')}`;
  await hybridPrintHtml(dossierHtml(facts, kop), title, false, true, { restsOn });
}
