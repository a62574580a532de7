/*
 * Edits one package of questions, either new or stored, by hand or with questions written by AI.
 * The URL decides: with an id the package is read first and the form mounts once it has arrived,
 * otherwise a blank draft is built from the type and folder parameters. The form takes its
 * starting values once; title and questions then live in usePackageForm, while the subject lives
 * in the generator settings and is joined to the title on saving. A draft that is older than the
 * stored package has to be resolved before the form appears.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { ArrowLeft, Save } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { Navigate, useNavigate, useSearchParams } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { useWayBack } from '@/core/app/useWayBack';
import { useNewEntry } from '@/core/backend/writes';
import { isSameValue } from '@/core/lib/changes';
import { messageOf } from '@/core/lib/text';
import { useSession } from '@/core/session/useSession';
import { ActionBar } from '@/ui/ActionBar';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { cx } from '@/ui/cx';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SkeletonList } from '@/ui/Skeleton';
import { TextField } from '@/ui/TextField';
import { useIsDesktop } from '@/ui/useMediaQuery';
import { bankSoalService, type Owner, type PackageDraft, type ReadPackage } from './bankSoalService';
import { ContentForm } from './ContentForm';
import { emptyBankSoalContent, gameTypeLabel, joinTitle, readContent, splitTitle } from './content';
import { GeneratorPanel } from './GeneratorPanel';
import { generateBankSoalWithAi } from './generation';
import type { GeneratorSettings } from './prompts';
import { usePackageForm } from './usePackageForm';

export function BankSoalEditor() {
  const session = useSession();
  if (!session?.username || !session.id_sekolah) return <Navigate to="/login" replace />;
  return <Editor owner={{ id_sekolah: session.id_sekolah, id_guru: session.username }} />;
}

function Editor({ owner }: { owner: Owner }) {
  const [params] = useSearchParams();
  const id = params.get('id');
  // Counts only for a new package; a stored one brings its own game_type. A missing or empty
  // parameter falls back to FAMILY_100.
  const type = params.get('type') || 'FAMILY_100';
  // Not shown before it has been read: saving an empty form would overwrite the questions.
  const stored = useQuery({
    queryKey: ['bank_soal_paket', owner.id_sekolah, owner.id_guru, id],
    // The query is disabled while id is null, so the assertion holds. With gcTime 0 the result is
    // dropped once the editor is left, and the next opening reads the package anew. Its key starts
    // with 'bank_soal_paket', a different element from 'bank_soal', so invalidating the lists
    // doesn't touch it.
    queryFn: () => bankSoalService.getBankSoal(owner, id!),
    enabled: id !== null,
    gcTime: 0,
    staleTime: Number.POSITIVE_INFINITY,
  });
  if (!id) {
    // The dashboard sends an empty folder parameter for the top level; it becomes null again here.
    const folder_id = params.get('folder') || null;
    // Has no id. The form's heading tells a new package by that, and save makes the id when it
    // adds the row.
    const draft = { ...owner, folder_id, title: '', game_type: type, content: emptyBankSoalContent(type) };
    return <PackageForm draft={draft} />;
  }
  // The key mounts a new form when the id in the URL changes; without it the form would keep the
  // first package, because it ignores later props. The stored package is passed twice: as the
  // draft to fill the fields and as before, the state that changes are measured from.
  return stored.data ? (
    <PackageForm key={id} draft={stored.data} before={stored.data} />
  ) : (
    <main className="px-4 pt-[calc(var(--safe-top)+1rem)] sm:px-6">
      <Page>
        <Head title="Edit Bank Soal" />
        <AsyncView query={stored} errorTitle="Gagal memuat bank soal" loading={<SkeletonList rows={5} />}>
          {() => null}
        </AsyncView>
      </Page>
    </main>
  );
}

function Head(props: Pick<ComponentProps<typeof PageHeader>, 'title' | 'note' | 'actions'>) {
  const goBack = useWayBack('/bank-soal');
  return (
    <div className="flex items-center gap-1">
      <IconButton icon={ArrowLeft} label="Kembali" className="-ml-2" onClick={goBack} />
      <PageHeader className="flex-1" {...props} />
    </div>
  );
}

/**
 * Resolves to false when the dialog is cancelled, so generate stops before anything is requested.
 */
async function mayReplace(): Promise<boolean> {
  const { isConfirmed } = await dialogService.fire({
    icon: 'warning',
    title: 'Ganti soal yang ada?',
    text: 'Soal buatan AI akan menggantikan semua soal di editor ini.',
    danger: true,
    restsOn: [],
    showCancelButton: true,
    confirmButtonText: 'Ya, Ganti',
    cancelButtonText: 'Batal',
  });
  return isConfirmed;
}

/**
 * Decides whether the generator starts open on a phone. A list is empty without entries, an object
 * without a question: [] and { question: '' } are empty, { question: 'Apa?' } is not.
 */
const isEmpty = (content: unknown) =>
  Array.isArray(content) ? content.length === 0 : !content || !(content as { question?: string }).question;

interface PackageFormProps {
  draft: PackageDraft;
  /** The package that is edited; none for a new one. */
  before?: ReadPackage;
}

/**
 * Holds its starting props in state without a setter, so a later render with other props changes
 * nothing in the fields. The pieces meet in save, which needs the subject from the generator
 * settings and the title and content from the form.
 */
function PackageForm(props: PackageFormProps) {
  // What is read again meanwhile isn't what this form was filled from.
  const [{ draft, before }] = useState(props);
  const { id, game_type: gameType } = draft;
  const parts = splitTitle(draft.title);
  const form = usePackageForm(draft);
  const { title, content } = form;
  const newEntry = useNewEntry();
  const [isSaving, setSaving] = useState(false);
  const [isGenerating, setGenerating] = useState(false);
  const isDesktop = useIsDesktop();
  // On phones it stands above the questions, and folds once there are some.
  const [isGeneratorOpen, setGeneratorOpen] = useState(() => isDesktop || isEmpty(content));
  // The subject starts from the stored title. It serves the prompt and is also what save puts in
  // front of the title, so editing it in the panel changes the saved title even if nothing is
  // generated.
  const [generator, setGenerator] = useState<GeneratorSettings>({
    tingkat: 'SMP',
    kelas: '8',
    mapel: parts.mapel ?? '',
    babTopik: '',
    taksonomiBloom: 'Acak (Campuran)',
    jumlahSoal: 10,
    gameType,
  });
  const navigate = useNavigate();
  const queries = useQueryClient();

  async function save() {
    // Checked before isSaving is set, so the button isn't left busy when the title is missing.
    if (!title) {
      void dialogService.fire('Oops', 'Judul Bank Soal wajib diisi', 'warning');
      return;
    }
    setSaving(true);
    try {
      const typed = { title: joinTitle(generator.mapel, title), content };
      // With a stored package the service gets its earlier state beside the new values; without
      // one a row is added under a fresh id, with owner, folder and game type from the draft.
      if (before) await bankSoalService.changeBankSoal(before, typed);
      else await bankSoalService.addBankSoal({ ...draft, ...typed, id: newEntry().id });
      // Runs only after the write has succeeded; if it throws, this is skipped and the form keeps
      // what was typed.
      form.forget();
      // The short key covers the lists of every folder. It is awaited so that they are marked
      // outdated before the dashboard opens.
      await queries.invalidateQueries({ queryKey: ['bank_soal'] });
      dialogService.toast('Tersimpan!', 'success', 'Bank soal berhasil disimpan.');
      // Back leads past the editor, not into it again.
      navigate('/bank-soal', { replace: true });
    } catch (error) {
      console.error('Bank soal belum tersimpan:', error);
      void dialogService.fire('Error', messageOf(error) || 'Gagal menyimpan', 'error');
      // Reset only on failure, so that saving can be tried again. After a success the button stays
      // busy until the page is left, which prevents a second press from adding the package twice.
      setSaving(false);
    }
  }

  async function generate() {
    if (!generator.mapel || !generator.babTopik) {
      void dialogService.fire('Oops', 'Mata pelajaran dan Bab wajib diisi', 'warning');
      return;
    }
    // Content that still equals the blank one for this game is replaced without asking, as nothing
    // would be lost. Otherwise the user must agree first, before the AI is called.
    if (!isSameValue(content, emptyBankSoalContent(gameType)) && !(await mayReplace())) return;
    setGenerating(true);
    try {
      const questions = await generateBankSoalWithAi(generator);
      // The answer goes through readContent, as an uploaded file does, so the form gets the shape
      // of its game. The old content is ignored: questions are replaced, not appended.
      form.setContent(() => readContent(gameType, questions).content);
      // Folds the panel on a phone, where it would stand above the new questions; on a wide screen
      // it stays open beside them.
      setGeneratorOpen(isDesktop);
      dialogService.toast('Berhasil!', 'success', 'Soal berhasil di-generate oleh AI.');
    } catch (error) {
      void dialogService.fire('Error', messageOf(error) || 'Gagal membuat soal via AI', 'error');
    } finally {
      // Runs after failures too; otherwise the fields and the save button would stay disabled.
      setGenerating(false);
    }
  }

  // Built once and placed in the header on wide screens or in the bottom bar on phones. It is
  // disabled during generation, because the content is about to be replaced.
  const saveButton = (
    <Button
      variant="primary"
      size={isDesktop ? 'md' : 'lg'}
      wide={!isDesktop}
      icon={Save}
      busy={isSaving}
      disabled={isGenerating}
      onClick={save}
    >
      {isSaving ? 'Menyimpan...' : 'Simpan Bank Soal'}
    </Button>
  );

  // Stands below all hooks, since React needs them in the same order on every render. Until the
  // user takes the stored version or joins the draft, neither fields nor save button are shown, so
  // the newer package can't be overwritten unnoticed.
  if (form.isOutdated)
    return (
      <main className="px-4 pt-[calc(var(--safe-top)+1rem)] sm:px-6">
        <Page>
          <Head title="Edit Bank Soal" note={parts.title} />
          <Notice tone="attention" title="Ada draf yang belum disimpan di perangkat ini">
            <p>
              Sejak draf itu ditulis, bank soal ini sudah disimpan dari perangkat lain. Bila digabung, soal
              yang diubah di draf menggantikan yang tersimpan; soal lainnya tetap seperti tersimpan.
            </p>
            <div className="mt-3 flex flex-wrap gap-2">
              <Button variant="primary" onClick={form.discard}>
                Pakai yang Tersimpan
              </Button>
              <Button onClick={form.joinDraft}>Gabungkan Draf</Button>
            </div>
          </Notice>
        </Page>
      </main>
    );

  return (
    <main className="px-4 pt-[calc(var(--safe-top)+1rem)] pb-[calc(var(--safe-bottom)+1rem)] in-data-demo:max-md:pt-32 sm:px-6">
      <Page>
        <Head
          title={id ? 'Edit Bank Soal' : 'Buat Bank Soal Baru'}
          note={`Tipe: ${gameTypeLabel(gameType)}`}
          actions={isDesktop && saveButton}
        />
        <div className="grid items-start gap-4 lg:grid-cols-12 lg:gap-5">
          <div className="lg:sticky lg:top-4 lg:order-1 lg:col-span-4">
            <GeneratorPanel
              value={generator}
              onChange={setGenerator}
              isGenerating={isGenerating}
              onGenerate={generate}
              isOpen={isGeneratorOpen}
              onToggle={setGeneratorOpen}
            />
          </div>
          {/* The result replaces what stands here: nothing is written into it meanwhile. */}
          <fieldset
            disabled={isGenerating}
            className={cx('min-w-0 space-y-4 transition-opacity lg:col-span-8', isGenerating && 'opacity-45')}
          >
            {form.isRestored && (
              <Notice
                tone="info"
                action={
                  <Button size="sm" onClick={form.discard}>
                    Buang
                  </Button>
                }
              >
                Soal yang belum disimpan dipulihkan.
              </Notice>
            )}
            {before && before.skipped > 0 && (
              <Notice tone="attention">{before.skipped} soal kosong dalam berkas ini dilewati.</Notice>
            )}
            <Card>
              <TextField
                label="JUDUL KUIS / BANK SOAL"
                placeholder="Ketik judul kuis di sini..."
                value={title}
                onChange={form.setTitle}
              />
            </Card>
            <ContentForm gameType={gameType} content={content} onChange={form.setContent} />
          </fieldset>
        </div>
        {!isDesktop && <ActionBar>{saveButton}</ActionBar>}
      </Page>
    </main>
  );
}
