/*
 * Shows one folder of a teacher's question bank at a time and lets them create, upload, open and
 * delete what is in it. The open folder is the last step of a path kept in state; its id goes into
 * the query key, so walking through folders switches between cached lists. Each action asks in a
 * dialog first, and those that write then call the service and invalidate the school's lists,
 * which reads the open folder again. New packages and edits are handed over to the editor route
 * through URL parameters.
 */
import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { FileUp, Folder, FolderPlus, Pencil, Plus, Trash2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { Link, Navigate, useNavigate } from 'react-router';
import { dialogService } from '@/core/app/dialogService';
import { logActivity } from '@/core/audit/logger';
import { useNewEntry } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import { useSession } from '@/core/session/useSession';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { EmptyState } from '@/ui/EmptyState';
import { Menu } from '@/ui/Menu';
import { Page } from '@/ui/Page';
import { PageHeader } from '@/ui/PageHeader';
import { SkeletonList } from '@/ui/Skeleton';
import { useIsPhone } from '@/ui/useMediaQuery';
import { bankSoalService, type Owner } from './bankSoalService';
import { detectGameType, GAME_TYPES, gameTypeLabel, readContent, splitTitle } from './content';

/**
 * The key starts with 'bank_soal' and the school, and both reload here and the editor's save
 * invalidate by such a prefix. A key in another order would leave their changes unseen. The folder
 * comes last, so each folder has its own cache entry, with null for the top level.
 */
const folderContent = (owner: Owner, folder: string | null) =>
  queryOptions({
    queryKey: ['bank_soal', owner.id_sekolah, owner.id_guru, folder],
    // The editor next door writes to it.
    staleTime: 0,
    // Both lists are read side by side and count as one result: if either request fails, the whole
    // query fails and the error view appears, rather than folders without their packages.
    queryFn: async () => {
      const [folders, packages] = await Promise.all([
        bankSoalService.getFolders(owner, folder),
        bankSoalService.getBankSoalList(owner, folder),
      ]);
      return { folders, packages };
    },
  });

/**
 * The session is checked in a component of its own, so that Bank can run its hooks unconditionally
 * and take an owner whose two ids are filled. An empty username or school id leads to the login as
 * well.
 */
export function BankSoalDashboard() {
  const session = useSession();
  if (!session?.username || !session.id_sekolah) return <Navigate to="/login" replace />;
  return <Bank owner={{ id_sekolah: session.id_sekolah, id_guru: session.username }} />;
}

interface Step {
  id: string;
  name: string;
}

/**
 * Adds the error's own message to the given text. With the message "Offline" the dialog reads
 * "Gagal membuat folder. Offline"; an empty message is filtered out, so no stray separator follows
 * the text.
 */
const failed = (text: string, error: unknown) =>
  void dialogService.fire('Error', [text, messageOf(error)].filter(Boolean).join('. '), 'error');

function Bank({ owner }: { owner: Owner }) {
  // The steps from the top level down to the open folder, with [] for the top itself. Opening a
  // folder appends a step and the back button drops the last one. The names are kept too, because
  // the back button shows the name of the step before.
  const [path, setPath] = useState<Step[]>([]);
  // With the steps a and b this is b's id; with no steps it is null. New folders and packages get
  // it as their parent.
  const folder = path.at(-1)?.id ?? null;
  const query = useQuery(folderContent(owner, folder));
  const queries = useQueryClient();
  const navigate = useNavigate();
  const isPhone = useIsPhone();
  const chooser = useRef<HTMLInputElement>(null);
  const newEntry = useNewEntry();
  // Matches the lists of all folders in this school, not just the open one. The promise settles
  // after the visible list has been read again, so callers that await it go on with fresh data.
  const reload = () => queries.invalidateQueries({ queryKey: ['bank_soal', owner.id_sekolah] });

  async function createFolder() {
    const { value: name } = await dialogService.fire<string>({
      title: 'Buat Folder Baru',
      input: 'text',
      inputPlaceholder: 'Nama Folder...',
      showCancelButton: true,
    });
    // A cancelled dialog gives no value, and a name of blanks only is treated the same way:
    // nothing is written.
    if (!name?.trim()) return;
    try {
      // The same content goes to newEntry and into the written row, so the id is made for exactly
      // what is stored.
      const content = { name: name.trim(), parent_id: folder };
      await bankSoalService.createFolder({ ...owner, ...content, id: newEntry(content).id });
      await reload();
    } catch (error) {
      failed('Gagal membuat folder', error);
    }
  }

  async function createPackage() {
    const { value: type } = await dialogService.fire<string>({
      title: 'Pilih Tipe Game',
      input: 'select',
      inputOptions: GAME_TYPES,
      showCancelButton: true,
    });
    // Nothing is stored yet: the editor makes the package on its first save. At the top level the
    // folder parameter is empty, which the editor turns back into null.
    if (type) navigate(`/bank-soal/editor?type=${type}&folder=${folder ?? ''}`);
  }

  // Takes a JSON file through four steps: parse it, find its game, read its questions, ask for a
  // title. The package is written only after the last one, so stopping earlier leaves the bank as
  // it was.
  async function upload(file: File | undefined) {
    // Emptied, so that the same file can be chosen again.
    chooser.current!.value = '';
    // Undefined when the chooser reports a change without a file.
    if (!file) return;
    try {
      // Kept as unknown, since a file can hold any JSON; detectGameType has to recognise it before
      // readContent may read it as a game's questions.
      const found: unknown = JSON.parse(await file.text());
      const type = detectGameType(found);
      if (!type) {
        void dialogService.fire(
          'Format Tidak Dikenali',
          'Struktur file JSON tidak cocok dengan game apapun.',
          'error',
        );
        return;
      }
      const { content, skipped } = readContent(type, found);
      // Starts with a blank because it is put right behind a full stop: two skipped questions give
      // " 2 soal kosong dilewati.", none give an empty text.
      const left = skipped > 0 ? ` ${skipped} soal kosong dilewati.` : '';
      const { value: title } = await dialogService.fire<string>({
        title: 'Upload Berhasil!',
        text: `File terdeteksi sebagai soal ${gameTypeLabel(type)}.${left} Masukkan judul soal:`,
        input: 'text',
        inputPlaceholder: 'Judul Bank Soal...',
        showCancelButton: true,
      });
      // Cancelling and leaving the title empty both end here without writing.
      if (!title) return;
      const made = { ...owner, folder_id: folder, game_type: type, content };
      await bankSoalService.addBankSoal({ ...made, title, id: newEntry(made).id });
      dialogService.toast('Tersimpan', 'success', 'Soal berhasil diunggah dan disimpan.');
      await reload();
    } catch (error) {
      // JSON.parse throws a SyntaxError for malformed text, so that case blames the file. Other
      // errors, such as a failed write, are reported as questions not saved.
      if (error instanceof SyntaxError)
        void dialogService.fire('Error File', 'Gagal membaca atau memparsing file JSON.', 'error');
      else failed('Soal belum tersimpan', error);
    }
  }

  // Deletes a package when listed is given and a folder when it is not; the dialog texts, the
  // service call and the log entry all follow from that. The type of listed is taken from
  // deleteBankSoal, so the two can't drift apart.
  async function remove(id: string, listed?: Parameters<typeof bankSoalService.deleteBankSoal>[1]) {
    const isFolder = !listed;
    const { isConfirmed } = await dialogService.fire({
      title: isFolder ? 'Hapus Folder?' : 'Hapus Bank Soal?',
      text: isFolder
        ? 'Semua isi di dalamnya mungkin ikut terhapus atau kehilangan parent.'
        : 'Data yang dihapus tidak dapat dikembalikan!',
      icon: 'warning',
      danger: true,
      restsOn: [],
      showCancelButton: true,
      confirmButtonText: 'Ya, hapus!',
    });
    if (!isConfirmed) return;
    try {
      if (listed) await bankSoalService.deleteBankSoal(owner, listed);
      else await bankSoalService.deleteFolder(owner, id);
      // Comes after the awaited deletion, so a failed one is not logged. The log call itself isn't
      // awaited and doesn't hold up the reload.
      void logActivity('DELETE', 'Bank Soal', `Menghapus ${isFolder ? 'folder ' : ''}bank soal ID ${id}`);
      await reload();
      if (!isFolder) dialogService.toast('Terhapus!', 'success', 'Bank soal berhasil dihapus.');
    } catch (error) {
      failed(isFolder ? 'Gagal menghapus folder' : 'Gagal menghapus data', error);
    }
  }

  return (
    <main className="px-4 pt-[calc(var(--safe-top)+1rem)] pb-[calc(var(--safe-bottom)+1.5rem)] in-data-demo:max-md:pt-32 sm:px-6">
      <Page>
        <PageHeader
          title="Bank Soal Mandiri"
          note="Kelola dan kustomisasi kuis untuk game TaviNelo."
          // The games need a wide screen: on a phone the way leads to their card.
          back={isPhone ? '/' : '/games'}
          backLabel="Kembali ke Game Hub"
          actions={
            <>
              <Button icon={isPhone ? undefined : FileUp} onClick={() => chooser.current?.click()}>
                Upload Soal
              </Button>
              <Button icon={isPhone ? undefined : FolderPlus} onClick={createFolder}>
                Folder Baru
              </Button>
              <Button variant="primary" icon={isPhone ? undefined : Plus} onClick={createPackage}>
                Buat Soal
              </Button>
            </>
          }
        />
        <input
          ref={chooser}
          type="file"
          accept=".json"
          hidden
          aria-label="File soal"
          onChange={event => void upload(event.target.files?.[0])}
        />
        {path.length > 0 && (
          <Button variant="ghost" onClick={() => setPath(path.slice(0, -1))}>
            ← Kembali ke {path.at(-2)?.name ?? 'Home'}
          </Button>
        )}
        <AsyncView
          query={query}
          loading={<SkeletonList rows={3} />}
          errorTitle="Gagal memuat data dari server"
          isEmpty={({ folders, packages }) => folders.length + packages.length === 0}
          empty={
            <EmptyState
              icon={Folder}
              title="Belum ada folder atau soal"
              text="Klik tombol di atas untuk mulai membuat."
            />
          }
        >
          {({ folders, packages }) => (
            <>
              {folders.length > 0 && (
                <ul className="grid gap-2 sm:grid-cols-2 lg:grid-cols-4" aria-label="Folder">
                  {folders.map(({ id, name }) => (
                    <li
                      key={id}
                      className="flex items-center rounded-card border border-line bg-card pr-1 hover:border-edge"
                    >
                      <button
                        type="button"
                        onClick={() => setPath([...path, { id, name }])}
                        className="flex min-h-12 min-w-0 flex-1 items-center gap-2.5 rounded-card px-3 text-left font-medium text-sm"
                      >
                        <Folder className="size-5 shrink-0 text-accent" aria-hidden />
                        <span className="truncate">{name}</span>
                      </button>
                      <Menu
                        label={`Tindakan folder ${name}`}
                        items={[
                          {
                            label: 'Hapus',
                            icon: Trash2,
                            danger: true,
                            // Without a second argument, remove treats the id as a folder's.
                            onSelect: () => void remove(id),
                          },
                        ]}
                      />
                    </li>
                  ))}
                </ul>
              )}
              <ul className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3" aria-label="Paket soal">
                {packages.map(({ id, title, game_type, updated_at }) => {
                  // The stored title carries the subject in front; here it is split, so the badge
                  // shows the subject, or UMUM without one, and the link shows the rest.
                  const parts = splitTitle(title);
                  const editor = `/bank-soal/editor?id=${id}`;
                  // The link's after box covers the whole card, so a click anywhere on it opens
                  // the editor. The menu sits in a later positioned element and therefore lies
                  // above that box; without it, its clicks would land on the link.
                  return (
                    <li
                      key={id}
                      className="relative flex items-start rounded-card border border-line bg-card p-4 pr-1 transition-colors hover:border-edge"
                    >
                      <div className="min-w-0 flex-1">
                        <Badge tone="accent">{parts.mapel || 'UMUM'}</Badge>
                        <h2 className="mt-2 text-base">
                          <Link to={editor} className="after:absolute after:inset-0 after:rounded-card">
                            {parts.title}
                          </Link>
                        </h2>
                        <p className="text-muted text-sm">{gameTypeLabel(game_type)}</p>
                      </div>
                      <span className="relative">
                        <Menu
                          label={`Tindakan ${parts.title}`}
                          items={[
                            { label: 'Edit', icon: Pencil, onSelect: () => navigate(editor) },
                            {
                              label: 'Hapus',
                              icon: Trash2,
                              danger: true,
                              // Hands over updated_at as this list showed it, so the service is
                              // told which state of the package the user chose to delete.
                              onSelect: () => void remove(id, { id, updated_at }),
                            },
                          ]}
                        />
                      </span>
                    </li>
                  );
                })}
              </ul>
            </>
          )}
        </AsyncView>
      </Page>
    </main>
  );
}
