/*
 * Shows a school's settings page in three tabs and saves what is edited in the general one.
 * `General` loads the stored settings and hands them to `SettingsForm`, which keeps only the edits
 * as drafts and lays them over the stored values on each render. Both saves send the draft
 * together with what the fields said when editing began, so that a colleague's change in between
 * can be noticed. Once a save succeeds, the drafts shed what was stored and keep what was typed
 * meanwhile.
 */
import { useQuery } from '@tanstack/react-query';
import { FileStack, History, SlidersHorizontal } from 'lucide-react';
import { useRef, useState } from 'react';
import { Navigate } from 'react-router';
import { useSaving } from '@/core/app/carryOut';
import { dialogService } from '@/core/app/dialogService';
import { mayOpenPath } from '@/core/app/RoleGuard';
import { usePlace } from '@/core/app/usePlace';
import { MasterKopSettings } from '@/core/documents/kopEditor/MasterKopSettings';
import { changedFields } from '@/core/lib/changes';
import { isOver } from '@/core/lib/period';
import type { PeriodColumns } from '@/core/lib/schoolPeriods';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { hasRefused } from '@/ui/refused';
import { SkeletonCard } from '@/ui/Skeleton';
import { Tabs } from '@/ui/Tabs';
import { useIsPhone } from '@/ui/useMediaQuery';
import { EvaluationCard, KkmCard } from './AcademicCards';
import { AuditTrailPanel } from './AuditTrailPanel';
import { DataCard } from './DataCard';
import { IdentityCard } from './IdentityCard';
import { type IdentityDraft, saveAcademicSettings, saveSchoolConfig } from './mutations';
import { openWork } from './openWork';
import { type SchoolSettings, schoolSettings } from './queries';
import {
  changedEvaluations,
  confirmedKkm,
  type EvaluationChanges,
  type KkmDraft,
  readEvaluations,
} from './schoolSettings';

type Part = 'umum' | 'kop' | 'log';

export function Pengaturan() {
  const user = useSession();
  const isPhone = useIsPhone();
  const [part, setPart] = usePlace<Part>('tab', 'umum');
  // The three parts live differently: the general form is mounted from the start, the letterhead
  // editor from its first opening, and both are then merely hidden so that their drafts survive.
  // The log is unmounted whenever its tab is left.
  const [hasKop, setHasKop] = useState(false);
  // Setting state while rendering makes React render again at once. The `!hasKop` test ends that
  // after one round; without it the component would loop.
  if (part === 'kop' && !hasKop) setHasKop(true);
  // Both early exits stand below the hooks, since React needs the same hooks in the same order on
  // every render.
  if (!user) return null;
  // `replace` takes this address out of the history, so that going back does not lead to the
  // redirect again.
  if (!mayOpenPath(user, '/pengaturan')) return <Navigate to="/" replace />;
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
      {hasKop && (
        <div hidden={part !== 'kop'}>
          <MasterKopSettings idSekolah={id_sekolah} hideHeader />
        </div>
      )}
      {part === 'log' && <AuditTrailPanel idSekolah={id_sekolah} />}
    </Page>
  );
}

const CARDS = 'grid gap-4 lg:grid-cols-2 lg:items-start lg:gap-5';

/**
 * The key ties the drafts to one school: a refetch passes new `stored` values into the same form
 * and leaves its drafts alone, while another school starts with an empty form.
 */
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
      {stored => <SettingsForm key={idSekolah} idSekolah={idSekolah} stored={stored} />}
    </AsyncView>
  );
}

/** Before the school moves to another period: whether that one is over, and what of the present one is still open. */
async function agreesToLeave(idSekolah: string, period: PeriodColumns, next: PeriodColumns) {
  // A failed check becomes a line of the list instead of an error, so the question is still asked
  // and the move is not blocked.
  const open = await openWork(idSekolah, period, next).catch(() => [
    'Belum dapat diperiksa. Pastikan koneksi internet, lalu coba lagi bila perlu.',
  ]);
  // In July the old year is easily left standing beside "Ganjil".
  if (isOver(next))
    open.unshift(
      `Semester ${next.semester} ${next.tahun_ajaran} sudah lewat. Sudah benarkah Tahun Ajarannya?`,
    );
  if (open.length === 0) return true;
  const { isConfirmed } = await dialogService.fire({
    title: 'Ganti Periode Sekarang?',
    html: (
      <>
        <p>Periksa dahulu:</p>
        <ul className="mt-2 list-disc pl-5 text-left">
          {open.map(line => (
            <li key={line}>{line}</li>
          ))}
        </ul>
      </>
    ),
    icon: 'warning',
    confirmButtonText: 'Ya, Ganti Periode',
    showCancelButton: true,
  });
  return isConfirmed;
}

/** Keeps in `shown` what fields said when somebody began to change them. */
function remember(shown: object, stored: object, draft: object, next: object): void {
  // `draft` must be the one from before this edit. A field already in it keeps its first
  // remembered value: with "A" stored, typing "B" remembers "A", and a refetch that brings "C"
  // before the next keystroke does not replace it.
  const begun = Object.keys(next).filter(field => !(field in draft));
  // Writes into the object held by the ref, without a render. A level that has no stored mark is
  // remembered as undefined.
  Object.assign(shown, Object.fromEntries(begun.map(field => [field, stored[field as never]])));
}

/**
 * Compared by reference to tell whether the list was edited, so a reset has to use this very
 * object. A fresh pair of empty arrays would count as a change.
 */
const NO_EVALUATIONS: EvaluationChanges = { added: [], removed: [] };

/** Holds only what was changed here, so that what a colleague stores meanwhile shows through and stays. */
function SettingsForm({ idSekolah, stored }: { idSekolah: string; stored: SchoolSettings }) {
  const [identity, setIdentity] = useState<Partial<IdentityDraft>>({});
  const [kkm, setKkm] = useState<KkmDraft>({});
  const [evaluations, setEvaluations] = useState(NO_EVALUATIONS);
  const [newName, setNewName] = useState('');
  // Worked out anew from `stored` on each render, so a name that a colleague adds appears here
  // beside the local changes.
  const names = changedEvaluations(readEvaluations(stored.master_evaluasi), evaluations);
  // One card's save reads everything anew, while another card is still being filled in.
  const filledFrom = useRef({ identity: {}, kkm: {} });
  // One flag serves all three cards, so a save in one shows as saving in the others too.
  const [isSaving, saving] = useSaving();
  const shown = { ...stored, ...identity };
  const change = changedFields(stored, identity);

  async function saveIdentity() {
    // Asked before anything is written. A refusal returns with the draft untouched, so the chosen
    // period stays in the fields.
    if ((change.tahun_ajaran || change.semester) && !(await agreesToLeave(idSekolah, stored, shown))) return;
    if (!(await saving(() => saveSchoolConfig(idSekolah, change, stored, filledFrom.current.identity))))
      return;
    // What was typed while the save was on its way waits for the next one.
    setIdentity(current => changedFields({ ...stored, ...change }, current));
    dialogService.toast('Berhasil', 'success', 'Konfigurasi Aplikasi berhasil disimpan!');
  }

  /** What was typed as a new name joins the others; answers all changes. */
  function addEvaluation(): EvaluationChanges {
    const name = newName.trim();
    // An empty or repeated name hands back the same object, so a save without a new name does not
    // turn `NO_EVALUATIONS` into a change.
    if (!name || names.includes(name)) return evaluations;
    const { added, removed } = evaluations;
    // A name that was removed and is typed again must leave `removed`. With "PTS" stored this
    // gives added ["PTS"] and removed [], and `changedEvaluations` drops the duplicate.
    const next = { added: [...added, name], removed: removed.filter(other => other !== name) };
    setEvaluations(next);
    setNewName('');
    // The state shows the new list only at the next render, so the save that follows directly
    // needs it as a return value.
    return next;
  }

  // Both academic cards end here, and each save carries the pending edits of the other: the pass
  // mark card sends the current `evaluations` by default, the evaluation card sends the `kkm`
  // draft.
  async function saveAcademic(marks: KkmDraft, changes = evaluations) {
    if (hasRefused()) return;
    // The evaluation list is compared with what is stored now, the pass marks with what stood
    // there when their editing began.
    const before = { ...stored, kkm: filledFrom.current.kkm };
    if (!(await saving(() => saveAcademicSettings(idSekolah, marks, before, changes)))) return;
    // `kkm` is the draft as it was at the click, `current` the latest one. If 70 was sent for a
    // level and 72 typed meanwhile, the 72 stays as an unsaved change.
    setKkm(current => changedFields({ ...stored.kkm, ...kkm }, current) as KkmDraft);
    // An edit made during the save has produced another object, which is then kept whole. Applying
    // its already stored names again changes nothing, as the list holds each name once.
    setEvaluations(current => (current === changes ? NO_EVALUATIONS : current));
    dialogService.toast('Berhasil', 'success', 'Pengaturan Akademik berhasil disimpan!');
  }

  return (
    <>
      <div className={CARDS}>
        <IdentityCard
          stored={stored}
          draft={shown}
          onChange={changes => {
            remember(filledFrom.current.identity, stored, identity, changes);
            setIdentity({ ...identity, ...changes });
          }}
          isChanged={Object.keys(change).length > 0}
          isSaving={isSaving}
          onSave={saveIdentity}
        />
        <div className="space-y-4 lg:space-y-5">
          <KkmCard
            stored={stored.kkm}
            levels={stored.levels}
            draft={kkm}
            onChange={next => {
              // This card hands over its whole draft, unlike the identity card, which sends just
              // the changed fields to be merged.
              remember(filledFrom.current.kkm, stored.kkm, kkm, next);
              setKkm(next);
            }}
            isChanged={Object.keys(kkm).length > 0}
            isSaving={isSaving}
            onSave={() => saveAcademic(confirmedKkm(stored.kkm, stored.levels, kkm))}
          />
          <EvaluationCard
            names={names}
            typed={newName}
            onType={setNewName}
            onAdd={addEvaluation}
            onRemove={name =>
              setEvaluations(({ added, removed }) => ({
                added: added.filter(other => other !== name),
                removed: [...removed, name],
              }))
            }
            isChanged={evaluations !== NO_EVALUATIONS}
            isSaving={isSaving}
            onSave={() => saveAcademic(kkm, addEvaluation())}
          />
        </div>
      </div>
      <DataCard idSekolah={idSekolah} period={shown} />
    </>
  );
}
