/*
 * Edits the year's budget ceilings in a copy of the stored lines held by Editor, which is mounted
 * only once those lines have been read. Edits and new lines stay in that copy until saving, while
 * deleting a stored line goes to the server at once. Saving runs in a fixed order: check the
 * fields, read the newest lines, pass the touched ones with them through ontoNewest, ask for a
 * reason where needed, then write. Saving and deleting both end by refreshing the cash book.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Plus, Save } from 'lucide-react';
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { DialogOptions } from '@/core/app/dialogStore';
import { FormPanel } from '@/core/app/FormPanel';
import { tellFailure } from '@/core/app/tellFailure';
import { ChangedMeanwhile } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import { AsyncView } from '@/ui/AsyncView';
import { Button } from '@/ui/Button';
import { Notice } from '@/ui/Notice';
import { SkeletonList } from '@/ui/Skeleton';
import { refreshCashBook } from '../cashbook/mutations';
import { NO_WALLET, useWallets } from '../cashbook/wallets';
import { useFresh } from '../settings/useFresh';
import { getActiveKodeTahunAjaran } from '../shared/keuanganUtils';
import { BudgetLineFields, EDITOR_GRID } from './BudgetLineFields';
import { type EditorLine, editorLine, isFaulty, needsReason, newLine } from './editor';
import { deleteBudgetLine, ontoNewest, saveBudget } from './mutations';
import { fetchItemAnggaran, readBudget } from './queries';
import type { BudgetLine } from './realisation';

interface PengaturanRapbsModalProps {
  idSekolah: string;
  onClose: () => void;
}

/** Sets the ceilings of the year. */
export function PengaturanRapbsModal({ idSekolah, onClose }: PengaturanRapbsModalProps) {
  const stored = useFresh(useQuery(fetchItemAnggaran(idSekolah)));
  if (stored.data) return <Editor idSekolah={idSekolah} stored={stored.data} onClose={onClose} />;
  // Until the lines are here, the same frame stands with saving disabled and shows the loading or
  // error view inside.
  return (
    <EditorPanel onClose={onClose} onSave={async () => undefined} disabled>
      <AsyncView
        query={stored}
        errorTitle="Gagal memuat pengaturan RAPBS"
        loading={<SkeletonList rows={6} />}
      >
        {() => null}
      </AsyncView>
    </EditorPanel>
  );
}

const EditorPanel = (form: Omit<ComponentProps<typeof FormPanel>, 'title'>) => (
  <FormPanel
    {...form}
    closesByButton
    size="xl"
    title="Setel RAPBS / RKAS"
    note={`Kelola plafon anggaran tahun ${getActiveKodeTahunAjaran()}`}
    action="Simpan Anggaran"
    icon={Save}
    failure="Error"
    reason={message => `Gagal menyimpan data: ${message}`}
  />
);

/**
 * Passed on as the reason when needsReason asks for none.
 */
const ROUTINE = 'Penetapan Awal / Revisi Rutin';

interface EditorProps extends PengaturanRapbsModalProps {
  stored: readonly BudgetLine[];
}

function Editor({ idSekolah, stored, onClose }: EditorProps) {
  const { dompet, unitKerja } = useWallets(idSekolah);
  const client = useQueryClient();
  // Copied at the first render only, so a later reading of the budget does not overwrite what is
  // being typed.
  const [lines, setLines] = useState(() => stored.map(editorLine));
  const [isTried, setTried] = useState(false);
  // A ref rather than state: rows may keep an older onDelete, and through the ref even that one
  // sees the current value.
  const wasSent = useRef(false);
  const list = useRef<HTMLOListElement>(null);
  /** The line that takes the focus once it is drawn. */
  const [wanted, setWanted] = useState<string | null>(null);

  // Runs after the render that draws the new row. Clearing wanted at the end lets the same line be
  // asked for again, as when a second save stops at the same faulty line.
  useEffect(() => {
    if (!wanted) return;
    const row = list.current?.querySelector(`[data-line="${wanted}"]`);
    row?.scrollIntoView({ block: 'nearest' });
    row?.querySelector<HTMLElement>('[data-category] input')?.focus();
    setWanted(null);
  }, [wanted]);

  // Only lines marked isTouched are sent on saving. The other lines keep their identity, so their
  // memoised rows are not redrawn.
  const handleUbahItem = (id: string, change: Partial<EditorLine>) =>
    setLines(all => all.map(line => (line.id === id ? { ...line, ...change, isTouched: true } : line)));

  function handleTambahItem() {
    if (dompet.length === 0) return void dialogService.fire('Belum Siap', NO_WALLET, 'warning');
    const line = newLine(dompet, unitKerja);
    setLines([...lines, line]);
    setWanted(line.id);
  }

  async function handleHapusItem({ id, before }: EditorLine) {
    const remove = () => setLines(all => all.filter(line => line.id !== id));
    // After a failed save a new line may be stored, too.
    if (!before && !wasSent.current) return remove();
    const { isConfirmed } = await dialogService.fire({
      icon: 'warning',
      danger: true,
      restsOn: [],
      title: 'Hapus Anggaran?',
      text: 'Data yang dihapus tidak dapat dikembalikan!',
      confirmButtonText: 'Ya, Hapus!',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    if (!isConfirmed) return;
    try {
      const now = await readBudget(idSekolah, getActiveKodeTahunAjaran());
      // A stored line is deleted in the version the user saw. A new line has none, so it is looked
      // up among those stored now; if it is not there, it only leaves the form.
      const shown = before ?? now.find(line => line.id === id);
      if (shown) await deleteBudgetLine(idSekolah, shown);
    } catch (error) {
      if (error instanceof ChangedMeanwhile) {
        // The next press rests on what is shown from now on.
        const { anggaran } = error.now as Pick<BudgetLine, 'anggaran'>;
        // The amount stored by now becomes both the shown one and the base: if 1.000.000 was shown
        // and 1.500.000 is stored, the line stays with 1.500.000, and a second deletion starts
        // from that.
        const onto = (line: EditorLine) =>
          line.before ? { ...line, anggaran, before: { ...line.before, anggaran } } : line;
        setLines(all => all.map(line => (line.id === id ? onto(line) : line)));
      }
      // Returns before remove, so the line stays in the form when its deletion failed.
      return tellFailure(error, 'Gagal', `Gagal menghapus item: ${messageOf(error)}`);
    }
    remove();
    refreshCashBook(client);
    dialogService.toast('Terhapus!', 'success', 'Item anggaran berhasil dihapus.');
  }

  /** Why the amounts change, null when the user steps back. */
  async function askReason(
    changed: readonly EditorLine[],
    now: readonly BudgetLine[],
  ): Promise<string | null> {
    if (!needsReason(changed, now)) return ROUTINE;
    const { isConfirmed, value } = await dialogService.fire<string>({
      title: 'Alasan Revisi Anggaran',
      input: 'textarea',
      inputLabel: 'Tulis alasan perubahan/penambahan plafon ini',
      inputPlaceholder: 'Misal: Pengalihan dana kegiatan A ke B...',
      inputValidator: text => (text.trim() ? null : 'Alasan revisi wajib diisi untuk rekam jejak audit!'),
      confirmButtonText: 'Simpan',
      showCancelButton: true,
      cancelButtonText: 'Batal',
    });
    // Stepping back and an empty text both end as null, which stops the save before anything is
    // written.
    return isConfirmed && value ? value.trim() : null;
  }

  async function handleSimpanAnggaran(): Promise<DialogOptions | undefined> {
    // Set before the check, so that faulty fields are marked when the warning appears.
    setTried(true);
    const faulty = lines.find(isFaulty);
    if (faulty) {
      const text = 'Pastikan semua kategori terisi dan anggaran lebih dari 0';
      return void dialogService.fire('Validasi', text, 'warning').then(() => setWanted(faulty.id));
    }
    // Read again at the moment of saving, since colleagues may have changed or deleted lines while
    // the form was open.
    const now = await readBudget(idSekolah, getActiveKodeTahunAjaran());
    const sent = await ontoNewest(
      lines.filter(({ isTouched }) => isTouched),
      now,
    );
    const alasan = await askReason(sent, now);
    if (alasan === null) return;
    // Must come before the await: placed after it, a failing save would skip this line, and
    // deleting a new line would then not look at the server.
    wasSent.current = true;
    await saveBudget(idSekolah, sent, alasan);
    refreshCashBook(client);
    // Counts sent lines that were once stored but are absent from the newest reading; new lines
    // lack before and do not count. With three sent and one of them missing, the closing message
    // speaks of 1.
    const deleted = sent.filter(({ id, before }) => before && !now.some(line => line.id === id)).length;
    if (deleted === 0) return { title: 'Tersimpan', text: 'Pengaturan RAPBS berhasil disimpan' };
    return {
      toast: false,
      icon: 'info',
      title: 'Sebagian Item Sudah Dihapus',
      text: `${deleted} item anggaran yang Anda ubah sudah dihapus pengguna lain.`,
    };
  }

  // Saving is disabled on an empty list: deletions of stored lines were carried out one by one, so
  // nothing is left to send.
  return (
    <EditorPanel onClose={onClose} onSave={handleSimpanAnggaran} disabled={lines.length === 0}>
      <Notice title="Informasi Transparansi & Audit RKAS">
        Setiap perubahan pada angka <strong>Anggaran (Rp)</strong> yang telah tersimpan sebelumnya akan memicu{' '}
        <strong>Jejak Audit Keuangan</strong>. Sistem akan menahan proses penyimpanan untuk meminta Anda
        memasukkan Berita Acara / Alasan Revisi Anggaran guna transparansi pelaporan.
      </Notice>
      {lines.length === 0 ? (
        <p className="py-10 text-center text-muted">Belum ada item anggaran.</p>
      ) : (
        <>
          <div
            aria-hidden
            className={`${EDITOR_GRID} sticky -top-1 z-1 mt-4 bg-card py-2 text-muted text-xs max-lg:hidden`}
          >
            {['Sumber Dana', 'Unit Kerja', 'Kode Rek.', 'Kategori Utama', 'Sub Kategori'].map(title => (
              <span key={title}>{title}</span>
            ))}
            <span className="text-right">Anggaran (Rp)</span>
            <span className="text-center">Aksi</span>
          </div>
          <ol ref={list} className="max-lg:mt-4 max-lg:space-y-3 lg:space-y-1.5">
            {lines.map(line => (
              <BudgetLineFields
                key={line.id}
                line={line}
                dompet={dompet}
                unitKerja={unitKerja}
                isTried={isTried}
                isFresh={!line.before}
                onChange={handleUbahItem}
                onDelete={line => void handleHapusItem(line)}
              />
            ))}
          </ol>
        </>
      )}
      <Button icon={Plus} onClick={handleTambahItem} className="mt-4">
        Tambah Item Anggaran
      </Button>
    </EditorPanel>
  );
}
