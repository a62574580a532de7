import { useQuery } from '@tanstack/react-query';
import { FileStack, History, SlidersHorizontal } from 'lucide-react';
import { useState } from 'react';
import { Navigate } from 'react-router';
import { useSaving } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { MasterKopSettings } from '@/core/documents/kopEditor/MasterKopSettings';
import { isUserGlobalAdmin } from '@/core/session/roles';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SkeletonCard } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import { useIsPhone } from '@/ui/useMediaQuery';
import { EvaluationCard, KkmCard } from './AcademicCards';
import { AuditTrailPanel } from './AuditTrailPanel';
import { DataCard } from './DataCard';
import { IdentityCard } from './IdentityCard';
import { type IdentityDraft, saveAcademicSettings, saveSchoolConfig } from './mutations';
import { type SchoolSettings, schoolSettings } from './queries';
import type { KkmDraft } from './schoolSettings';

type Part = 'umum' | 'kop' | 'log';

export function Pengaturan() {
  const user = useSession();
  const isPhone = useIsPhone();
  const [part, setPart] = useState<Part>('umum');
  if (!user) return null;
  if (!isUserGlobalAdmin(user.role)) return <Navigate to="/" replace />;
  const { id_sekolah } = user;
  return (
    <Page>
      <PageHeader title="Pengaturan Sistem" note="Pusat kendali konfigurasi, akademik, dan manajemen data" />
      <Tabs<Part>
        value={part}
        onChange={setPart}
        tabs={[
          { value: 'umum', icon: SlidersHorizontal, label: isPhone ? 'Umum' : 'Konfigurasi Umum' },
          { value: 'kop', icon: FileStack, label: isPhone ? 'Kop Surat' : 'Master Kop Surat' },
          { value: 'log', icon: History, label: isPhone ? 'Audit Log' : 'Audit Trail & Log' },
        ]}
      />
      {/* What is typed stays while another part is open. */}
      <div hidden={part !== 'umum'}>
        <General idSekolah={id_sekolah} />
      </div>
      {part === 'kop' && <MasterKopSettings idSekolah={id_sekolah} hideHeader />}
      {part === 'log' && <AuditTrailPanel idSekolah={id_sekolah} />}
    </Page>
  );
}

const CARDS = 'grid gap-4 lg:grid-cols-2 lg:items-start lg:gap-5';

function General({ idSekolah }: { idSekolah: string }) {
  return (
    <AsyncView
      query={useQuery(schoolSettings(idSekolah))}
      loading={
        <div className={CARDS}>
          <SkeletonCard className="h-96" />
          <SkeletonCard className="h-96" />
        </div>
      }
      errorTitle="Pengaturan sekolah belum bisa dimuat"
    >
      {stored => <SettingsForm key={idSekolah} idSekolah={idSekolah} loaded={stored} />}
    </AsyncView>
  );
}

const identityOf = ({ nama_sekolah, alamat, tahun_ajaran, semester }: SchoolSettings): IdentityDraft => ({
  nama_sekolah,
  alamat,
  tahun_ajaran,
  semester,
});

const isSame = (a: object, b: object) => JSON.stringify(a) === JSON.stringify(b);

function SettingsForm({ idSekolah, loaded }: { idSekolah: string; loaded: SchoolSettings }) {
  const [stored, setStored] = useState(loaded);
  const [identity, setIdentity] = useState(identityOf(loaded));
  const [kkm, setKkm] = useState<KkmDraft>({});
  const [evaluations, setEvaluations] = useState(loaded.evaluations);
  const [isSaving, saving] = useSaving();

  async function saveIdentity() {
    if (!(await saving(() => saveSchoolConfig(idSekolah, identity)))) return;
    setStored({ ...stored, ...identity });
    dialogService.toast('Berhasil', 'success', 'Konfigurasi Aplikasi berhasil disimpan!');
  }

  async function saveAcademic() {
    const isSaved = await saving(async () => {
      const marks = await saveAcademicSettings(
        idSekolah,
        { default: stored.kkm.default ?? null, ...kkm },
        evaluations,
      );
      setStored({ ...stored, kkm: marks, evaluations });
      setKkm({});
    });
    if (isSaved) dialogService.toast('Berhasil', 'success', 'Pengaturan Akademik berhasil disimpan!');
  }

  return (
    <>
      <div className={CARDS}>
        <IdentityCard
          stored={stored}
          draft={identity}
          onChange={setIdentity}
          isChanged={!isSame(identity, identityOf(stored))}
          isSaving={isSaving}
          onSave={saveIdentity}
        />
        <div className="space-y-4 lg:space-y-5">
          <KkmCard
            stored={stored.kkm}
            levels={stored.levels}
            draft={kkm}
            onChange={setKkm}
            isChanged={Object.keys(kkm).length > 0}
            isSaving={isSaving}
            onSave={saveAcademic}
          />
          <EvaluationCard
            names={evaluations}
            onChange={setEvaluations}
            isChanged={!isSame(evaluations, stored.evaluations)}
            isSaving={isSaving}
            onSave={saveAcademic}
          />
        </div>
      </div>
      <DataCard idSekolah={idSekolah} period={identity} />
    </>
  );
}
