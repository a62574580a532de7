/*
 * Shows a school's asset categories in a table and lets the user add one, delete one or create the
 * default set when the list is empty. Adding, seeding and confirmed deleting all go through
 * `change`, which runs the write, reports how it ended and then asks for a refresh of the
 * inventory queries. The table is drawn from the `assetCategories` query and is not edited by
 * hand, so a new or deleted row shows up through that refresh. The boolean from `change` travels
 * back to `CategoryForm`, which uses it to decide whether to empty its fields.
 */
import { useQuery } from '@tanstack/react-query';
import { Shapes, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { supabase } from '@/core/backend/client';
import { changedRows } from '@/core/backend/paged';
import { storeRows, useNewEntry } from '@/core/backend/writes';
import { messageOf } from '@/core/lib/text';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { EmptyState } from '@/ui/EmptyState';
import { Page } from '@/ui/Page';
import { RowActions } from '@/ui/RowActions';
import { Table } from '@/ui/Table';
import { TextField } from '@/ui/TextField';
import { type AssetCategory, DEFAULT_ASSET_CATEGORIES, showTitle } from '../assets/assets';
import { assetCategories, refreshInventory } from '../assets/queries';
import type { InventoryTabProps } from '../tabs';

/**
 * What a category consists of before it has an id and a school. The prefix is a plain string here,
 * whatever the stored row's type allows.
 */
type NewCategory = Pick<AssetCategory, 'nama_kategori'> & { prefix: string };

/**
 * Serves both the form, with a list of one, and the default set, with many rows in a single call.
 * The ids come from the caller, and a failure rejects the promise so that `change` can report it.
 */
async function addCategories(
  idSekolah: string,
  categories: readonly (NewCategory & { id: string })[],
): Promise<void> {
  // The school is written after the spread, so it wins over a field of the same name in the
  // category.
  const rows = categories.map(category => ({ ...category, id_sekolah: idSekolah }));
  await storeRows('inventaris_kategori', rows, { isFixed: true }).catch(error => {
    // PostgreSQL reports a broken unique constraint as 23505, which gets a sentence the user can
    // act on. Any other error is passed on as it came, and `change` words it with `messageOf`.
    throw error.code === '23505' ? new Error('Kategori dengan nama ini sudah ada.') : error;
  });
}

/**
 * Matching on the school as well as the id keeps the delete within the given school. Supabase
 * returns deleted rows just when `select` is added, and `changedRows` needs them to see whether
 * something was deleted. The reload that the message speaks of is started by `change`.
 */
const deleteCategory = async (idSekolah: string, id: string) =>
  changedRows(
    await supabase.from('inventaris_kategori').delete().match({ id, id_sekolah: idSekolah }).select('id'),
    'Kategori ini sudah tidak ada. Daftar dimuat ulang.',
  );

/** Carries out a change of the list and tells how it ended. */
async function change(work: () => Promise<unknown>, title: string, text: string): Promise<boolean> {
  try {
    // The work has to be awaited inside the `try`: otherwise the success toast would appear before
    // the outcome is known, and a rejection would escape the `catch`.
    await work();
    dialogService.toast(title, 'success', text);
    return true;
  } catch (error) {
    // Not awaited, so the refresh below starts while the dialog is still open.
    void dialogService.fire('Gagal', messageOf(error), 'error');
    return false;
  } finally {
    // Runs after failures too, because a failed delete may mean that the list on screen is out of
    // date. It is not awaited, so the caller gets its answer without waiting for the new list.
    void refreshInventory('inventaris_kategori');
  }
}

/**
 * Takes the whole row because the question names the category while the delete needs its id.
 */
async function askAndDelete(idSekolah: string, { id, nama_kategori }: AssetCategory): Promise<void> {
  const { isConfirmed } = await dialogService.fire({
    title: 'Hapus Kategori?',
    text: `Menghapus kategori "${nama_kategori}" dapat mempengaruhi tampilan filter data aset yang sudah ada. Lanjutkan?`,
    icon: 'warning',
    danger: true,
    restsOn: [],
    showCancelButton: true,
    confirmButtonText: 'Ya, Hapus',
    cancelButtonText: 'Batal',
  });
  // Cancelling ends here, with nothing written and nothing refreshed.
  if (isConfirmed) await change(() => deleteCategory(idSekolah, id), 'Terhapus', 'Kategori berhasil dihapus');
}

/** The kinds of things that a school owns, and how their codes begin. */
export function PengaturanInventaris({ user }: InventoryTabProps) {
  const { id_sekolah } = user;
  const categories = useQuery(assetCategories(id_sekolah));
  const [isSeeding, setSeeding] = useState(false);
  const entryOf = useNewEntry();

  // Stores all default categories in one call, each with the id that `entryOf` gives for that
  // category object.
  async function seed() {
    setSeeding(true);
    await change(
      () =>
        addCategories(
          id_sekolah,
          DEFAULT_ASSET_CATEGORIES.map(category => ({ ...category, id: entryOf(category).id })),
        ),
      'Sukses',
      'Kategori default berhasil dibuat',
    );
    // Reached after a failed write as well, since `change` answers false instead of throwing when
    // the work fails. The button is then free for another try.
    setSeeding(false);
  }

  return (
    <Page width="text">
      <div className="grid items-start gap-4 lg:grid-cols-[20rem_minmax(0,1fr)] lg:gap-5">
        <CategoryForm
          onSave={category =>
            change(
              () => addCategories(id_sekolah, [{ ...category, id: entryOf().id }]),
              'Sukses',
              'Kategori baru berhasil ditambahkan',
            )
          }
        />
        <Card
          flush
          title="Daftar Kategori & Prefix"
          note={categories.data && `${categories.data.length} kategori terdaftar`}
        >
          <AsyncView
            query={categories}
            errorTitle="Kategori belum bisa dimuat"
            empty={
              <EmptyState
                icon={Shapes}
                title="Belum Ada Kategori"
                text="Tambahkan kategori pertama lewat form di samping, atau buat 8 kategori standar sekolah secara otomatis."
                action={
                  <Button variant="primary" busy={isSeeding} onClick={seed}>
                    Buat Kategori Default
                  </Button>
                }
              />
            }
          >
            {rows => (
              <Table
                label="Daftar Kategori & Prefix"
                phone="scroll"
                rows={rows}
                rowKey={({ id }) => id}
                columns={[
                  { key: 'kategori', title: 'Kategori', cell: row => showTitle(row.nama_kategori) },
                  {
                    key: 'prefix',
                    title: 'Prefix',
                    cell: row => <span className="font-mono">{row.prefix}</span>,
                  },
                  {
                    key: 'aksi',
                    title: 'Aksi',
                    className: 'py-0! text-right',
                    cell: row => (
                      <RowActions
                        actions={[
                          {
                            label: `Hapus kategori ${row.nama_kategori}`,
                            icon: Trash2,
                            danger: true,
                            onClick: () => askAndDelete(id_sekolah, row),
                          },
                        ]}
                      />
                    ),
                  },
                ]}
              />
            )}
          </AsyncView>
        </Card>
      </div>
    </Page>
  );
}

/**
 * Holds the typed text itself and leaves storing to `onSave`, whose answer says whether the
 * category was stored.
 */
function CategoryForm({ onSave }: { onSave: (category: NewCategory) => Promise<boolean> }) {
  const [name, setName] = useState('');
  const [prefix, setPrefix] = useState('');
  const [isSaving, setSaving] = useState(false);
  // Worked out anew on each render, so the badge beside the label shows the prefix as it will be
  // stored. " Alat Tulis " becomes "alat tulis" and "atk" becomes "ATK". Names that differ just in
  // capitals thus end up the same, and the table puts the capitals back with `showTitle`.
  const category = { nama_kategori: name.trim().toLowerCase(), prefix: prefix.trim().toUpperCase() };
  // Tests the trimmed values, so a field holding nothing but spaces does not count as filled.
  const isReady = Boolean(category.nama_kategori && category.prefix);

  async function save() {
    if (!isReady || isSaving) return;
    setSaving(true);
    // The fields are emptied after a success alone; after a failure the text stays for correction.
    if (await onSave(category)) {
      setName('');
      setPrefix('');
    }
    setSaving(false);
  }

  return (
    <Card title="Tambah Kategori Aset" note="Prefix dipakai untuk pembentukan kode inventaris otomatis.">
      <form
        className="space-y-4"
        onSubmit={event => {
          // Without this the browser would submit the form itself and load the page anew, losing
          // the typed text.
          event.preventDefault();
          void save();
        }}
      >
        <TextField
          label="Nama Kategori"
          placeholder="Mis: Alat Tulis"
          value={name}
          onChange={setName}
          autoCapitalize="words"
        />
        <TextField
          label={
            <>
              Prefix Kode (3–5 huruf) <Badge className="font-mono">{category.prefix || 'ATK'}</Badge>
            </>
          }
          placeholder="Mis: ATK"
          maxLength={5}
          autoCapitalize="characters"
          value={prefix}
          onChange={next => setPrefix(next.toUpperCase())}
        />
        <Button type="submit" variant="primary" wide disabled={!isReady} busy={isSaving}>
          Simpan Kategori
        </Button>
      </form>
    </Card>
  );
}
