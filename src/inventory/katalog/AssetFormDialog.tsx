/*
 * Edits a draft of one asset and hands it to saveAsset, for new assets and existing ones alike.
 * The draft is the single state behind all the fields; problems, total and choices are worked out
 * from it and from three lookups on each render. Two actions write into the draft later, after
 * waiting: the photo upload and the making of a code. The photo is uploaded as soon as it is
 * chosen, so the draft holds only its address, and saving is blocked until that address is known.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { FormPanel } from '@/core/app/FormPanel';
import { queryClient } from '@/core/backend/queryClient';
import { schoolClasses } from '@/core/lib/kelasUtils';
import { shrinkPhoto } from '@/core/lib/photos';
import { messageOf } from '@/core/lib/text';
import { randomUuid } from '@/core/lib/uuid';
import type { SessionUser } from '@/core/session/sessionRecord';
import { AmountField } from '@/ui/AmountField';
import { Button } from '@/ui/Button';
import { Checkbox } from '@/ui/Checkbox';
import { CustomDropdown } from '@/ui/CustomDropdown';
import { FileField } from '@/ui/FileField';
import { NumberField } from '@/ui/NumberField';
import { showAmount } from '@/ui/numbers';
import type { FullOption } from '@/ui/options';
import { SuggestField } from '@/ui/SuggestField';
import { TextField } from '@/ui/TextField';
import { unreadChoices } from '@/ui/unreadChoices';
import { codePrefix } from '../assets/assetCode';
import {
  type CatalogueAsset,
  CONDITIONS,
  DEFAULT_ASSET_CATEGORIES,
  FUNDS,
  showTitle,
} from '../assets/assets';
import { PHOTO_KINDS } from '../assets/photoRules';
import { storeAssetPhoto } from '../assets/photos';
import { assetCategories, assetLocations } from '../assets/queries';
import { type AssetDraft, draftOf, draftProblems, MOST_UNITS, newAsset } from './assetDraft';
import { freshAssetCode, saveAsset } from './mutations';

/**
 * Whether an asset was passed decides the title, the starting draft and whether a code can be made
 * by button, and it is handed to saveAsset as well.
 */
interface AssetFormDialogProps {
  /** Null for a new asset. */
  initialData: CatalogueAsset | null;
  /**
   * Supplies the school for every lookup and upload, and goes to saveAsset whole.
   */
  user: SessionUser;
  onClose: () => void;
}

/**
 * The lower-case word is what the draft holds; only the label is capitalised, so "paket" is shown
 * as "Paket".
 */
const UNITS = ['unit', 'buah', 'set', 'lembar', 'meter', 'paket'].map(value => ({
  value,
  label: showTitle(value),
}));

/** Choices together with the asset's own word, which an import may have written differently. */
function withOwn(options: readonly FullOption[], own: string | null): readonly FullOption[] {
  // The comparison is exact, including case. An empty word adds nothing, and the list is then
  // returned as it is.
  if (!own || options.some(({ value }) => value === own)) return options;
  // The word is added unchanged, so saving without touching the field keeps it: "dus" stays "dus"
  // and is shown as "Dus". A new array is built because the lists passed in are shared constants.
  return [...options, { value: own, label: showTitle(own) }];
}

/** Rooms of classes first, then all other places that the school has named. */
function placeOptions(classes: readonly string[], places: readonly string[]): FullOption[] {
  // Names are compared in lower case, so a place called "7a" is dropped when there is a class
  // "7A". The room then appears once, in the spelling of the class.
  const rooms = new Set(classes.map(name => name.toLowerCase()));
  return [
    ...classes.map(value => ({ value, label: value, note: 'Ruang Kelas' })),
    ...places.filter(name => !rooms.has(name.toLowerCase())).map(value => ({ value, label: value })),
  ];
}

/** Describes a new asset, or puts right what is written about one. */
export function AssetFormDialog({ initialData, user, onClose }: AssetFormDialogProps) {
  const { id_sekolah } = user;
  // The three lookups load independently. One that fails is reported at the field that needs it,
  // and the rest of the form can still be filled in.
  const categories = useQuery(assetCategories(id_sekolah));
  const places = useQuery(assetLocations(id_sekolah));
  const classes = useQuery(schoolClasses(id_sekolah));
  // Built once, on the first render. If the passed asset changes while the form is open, what has
  // been typed is not overwritten.
  const [draft, setDraft] = useState<AssetDraft>(() => (initialData ? draftOf(initialData) : newAsset()));
  // Drawn once per opening, so a second attempt after a failed save carries the same id instead of
  // a new one.
  const [newId] = useState(randomUuid);
  // Holds the file only while it is being uploaded. As long as it is set, both the photo field and
  // saving are disabled.
  const [photo, setPhoto] = useState<File | null>(null);
  // False until the first attempt to save, so an untouched form shows no errors.
  const [isChecked, setChecked] = useState(false);
  const [isMakingCode, setMakingCode] = useState(false);
  // Merges into the draft as it is at that moment. An upload or a new code arrives after a wait,
  // and spreading the draft of an older render would throw away what was typed in between.
  const set = (change: Partial<AssetDraft>) => setDraft(current => ({ ...current, ...change }));
  // Gives a field its value and its change handler for one key, with the type of that key. Fields
  // that cannot show null override the value after spreading this, as the brand and type do.
  const field = <Key extends keyof AssetDraft>(key: Key) => ({
    value: draft[key],
    onChange: (value: AssetDraft[Key]) => set({ [key]: value }),
  });
  // Worked out anew on each render, so a message disappears as soon as its field is put right,
  // without another attempt to save.
  const problems = draftProblems(draft);
  const errorOf = (key: keyof AssetDraft) => (isChecked ? problems[key] : undefined);
  // Only for the hint under the price: 3 units at 250,000 give 750,000. An empty quantity or price
  // counts as 0, and the hint is then hidden.
  const total = (draft.jumlah ?? 0) * (draft.harga_satuan ?? 0);
  // The default names also stand in while the categories are loading or could not be read, not
  // only for a school that has none.
  const names = categories.data?.length ? categories.data.map(row => row.nama_kategori) : DEFAULT_NAMES;

  async function uploadAssetPhoto(file: File | null) {
    // Without a file there is nothing to upload. A stored photo is taken away through the field's
    // own remove handler, which empties the address.
    if (!file) return;
    setPhoto(file);
    try {
      // The address changes only once the upload has succeeded, so after a failure the draft keeps
      // the photo it had.
      set({ foto: await storeAssetPhoto(id_sekolah, file) });
    } catch (error) {
      void dialogService.fire('Gagal Upload', messageOf(error), 'error');
    } finally {
      // Runs after a failure too; otherwise the form could not be saved any more.
      setPhoto(null);
    }
  }

  async function generateAssetCode() {
    setMakingCode(true);
    try {
      // Waits for the school's categories instead of using what this render holds. Pressed before
      // they had loaded, the button would otherwise work from an empty list. A cached list that is
      // still fresh is used without a new request.
      const prefix = codePrefix(
        draft.kategori ?? '',
        await queryClient.fetchQuery(assetCategories(id_sekolah)),
      );
      // With no year of purchase filled in, the current year goes into the code.
      const year = draft.tahun_pengadaan ?? new Date().getFullYear();
      // The code only fills the field, where it can still be changed before saving.
      set({ kode_inventaris: await freshAssetCode(id_sekolah, prefix, year) });
    } catch (error) {
      void dialogService.fire('Gagal', messageOf(error), 'error');
    } finally {
      setMakingCode(false);
    }
  }

  async function save() {
    // Set before the check, so a refused attempt makes the messages visible.
    setChecked(true);
    // Returns without a result, and nothing has been written.
    if (Object.keys(problems).length > 0) return undefined;
    // An error is not caught here but passes on to the form panel that called this.
    await saveAsset(user, draft, initialData, newId);
    return { title: 'Berhasil', text: 'Data aset berhasil disimpan' };
  }

  // The price is 0 in the draft when there is none, but the field shows it as empty; clearing the
  // field writes 0 again. Each dropdown with a fixed list gets the asset's own word added, so an
  // unusual value stays visible and selected.
  return (
    <FormPanel
      size="lg"
      title={initialData ? 'Edit Aset' : 'Tambah Aset Baru'}
      note="Lengkapi identitas, lokasi, kuantitas, dan nilai aset"
      action="Simpan Data Aset"
      disabled={photo !== null}
      onClose={onClose}
      onSave={save}
    >
      <div className="grid grid-cols-2 gap-4">
        <div className="col-span-2 flex items-start gap-4">
          <FileField
            square
            aria-label="Upload foto barang"
            accept={PHOTO_KINDS}
            shrink={shrinkPhoto}
            value={photo}
            onChange={uploadAssetPhoto}
            disabled={photo !== null}
            stored={draft.foto}
            onRemoveStored={() => set({ foto: '' })}
            className="w-18 shrink-0"
          />
          <TextField
            label="Nama Barang"
            required
            placeholder="Contoh: Proyektor Epson X1"
            {...field('nama_barang')}
            error={errorOf('nama_barang')}
            hint={
              photo
                ? 'Mengupload foto...'
                : 'Foto Barang (opsional): klik kotak di samping untuk unggah JPG/PNG.'
            }
            className="flex-1"
          />
        </div>
        <TextField label="Merk" placeholder="Epson" {...field('merk')} value={draft.merk ?? ''} />
        <TextField label="Tipe / Seri" placeholder="EB-X51" {...field('tipe')} value={draft.tipe ?? ''} />
        <div className="col-span-2 flex items-end gap-2 sm:col-span-1">
          <TextField
            label="Kode Inventaris"
            placeholder="Kosongkan untuk auto-generate"
            autoCapitalize="characters"
            {...field('kode_inventaris')}
            className="flex-1"
          />
          {!initialData && (
            <Button busy={isMakingCode} onClick={generateAssetCode}>
              Buat otomatis
            </Button>
          )}
        </div>
        <CustomDropdown
          label="Kategori"
          options={withOwn(
            names.map(value => ({ value, label: showTitle(value) })),
            draft.kategori,
          )}
          error={unreadChoices(categories)}
          {...field('kategori')}
          className="col-span-2 sm:col-span-1"
        />
        <SuggestField
          label="Lokasi / Ruangan"
          placeholder="Pilih / ketik baru"
          options={placeOptions(
            classes.data ?? [],
            (places.data ?? []).map(place => place.nama_lokasi),
          )}
          error={unreadChoices(classes, places)}
          {...field('nama_lokasi')}
          className="col-span-2 sm:col-span-1"
        />
        <CustomDropdown
          label="Kondisi Saat Ini"
          options={withOwn(CONDITIONS, draft.kondisi)}
          {...field('kondisi')}
          className="col-span-2 sm:col-span-1"
        />
        <NumberField
          label="Jumlah"
          required
          whole
          min={1}
          max={MOST_UNITS}
          {...field('jumlah')}
          error={errorOf('jumlah')}
        />
        <CustomDropdown label="Satuan" options={withOwn(UNITS, draft.satuan)} {...field('satuan')} />
        <CustomDropdown
          label="Sumber Dana"
          options={withOwn(FUNDS, draft.sumber_dana)}
          {...field('sumber_dana')}
        />
        <NumberField
          label="Thn. Pengadaan"
          {...field('tahun_pengadaan')}
          error={errorOf('tahun_pengadaan')}
        />
        <AmountField
          label="Harga Satuan (Rp)"
          value={draft.harga_satuan || null}
          onChange={harga_satuan => set({ harga_satuan: harga_satuan ?? 0 })}
          hint={total > 0 && `Total: Rp ${showAmount(total)}`}
          className="col-span-2 sm:col-span-1"
        />
        <Checkbox
          label="Dapat Dipinjam"
          hint="Izinkan barang ini muncul di daftar pengajuan peminjaman internal dan formulir publik."
          checked={draft.is_dapat_dipinjam}
          onChange={is_dapat_dipinjam => set({ is_dapat_dipinjam })}
          className="col-span-2"
        />
      </div>
    </FormPanel>
  );
}

/**
 * Only the names, since the dropdown works with names. It stands below the component that uses it,
 * which works because it is read on rendering, when the whole module has been evaluated.
 */
const DEFAULT_NAMES = DEFAULT_ASSET_CATEGORIES.map(({ nama_kategori }) => nama_kategori);
