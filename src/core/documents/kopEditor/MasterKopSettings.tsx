/*
 * Loads the letterhead of a school, lets the user edit a copy and stores it. MasterKopSettings
 * owns the query and hands the result to KopEditor as its starting state. The editor keeps two
 * records: kop, which the form and preview show, and saved, the last version known to be stored.
 * Their difference drives the unsaved-changes guard, and both are passed on when saving. The field
 * forms send partial changes up to the editor, which merges them.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { Save } from 'lucide-react';
import { useState } from 'react';
import { AsyncView } from '@/ui/AsyncView';
import { Badge } from '@/ui/Badge';
import { Button } from '@/ui/Button';
import { Card } from '@/ui/Card';
import { ChoiceTiles } from '@/ui/ChoiceTiles';
import { SegmentedControl } from '@/ui/SegmentedControl';
import { Spinner } from '@/ui/Spinner';
import { useUnsaved } from '@/ui/unsaved';
import { useSaving } from '../../app/carryOut';
import { dialogService } from '../../app/dialogService';
import { AROUND_THE_WORK } from '../../backend/queryClient';
import { changedFields } from '../../lib/changes';
import { withOwnSignature } from '../../lib/letterhead';
import { loadMasterKopConfig, type MasterKopConfig, masterKop, saveMasterKopConfig } from '../masterKop';
import { BannerFields } from './BannerFields';
import { BuilderFields } from './BuilderFields';
import { KopPreview, type PreviewType } from './KopPreview';

interface MasterKopSettingsProps {
  /**
   * May be missing at first; the query waits until it is there.
   */
  idSekolah?: string;
  /**
   * Runs only after a successful save and gets the record as it was sent, with its signature
   * already settled.
   */
  onSaved?(kop: MasterKopConfig): void;
  /** A slim bar in place of the large header, inside other settings. */
  hideHeader?: boolean;
  /**
   * Read once, as the first state; a later change of this prop doesn't switch the preview.
   */
  defaultPreviewType?: PreviewType;
}

/** The one place where a school designs the letterhead of all its documents. */
export function MasterKopSettings({ idSekolah, ...rest }: MasterKopSettingsProps) {
  // The options after the spread win over the same ones inside it. With both times at 0, the
  // result is stale at once and dropped as soon as nothing uses it, so opening the editor again
  // reads afresh.
  const stored = useQuery({
    // Named a preview so that no device keeps it: a form filled from an old copy would store that copy again.
    queryKey: ['master-kop-preview', idSekolah],
    ...AROUND_THE_WORK,
    // This read rejects without a connection, whereas fetchMasterKopConfig would answer with the
    // copy on the device. The assertion holds because `enabled` keeps the query back while there
    // is no id.
    queryFn: () => loadMasterKopConfig(idSekolah!),
    enabled: Boolean(idSekolah),
    staleTime: 0,
    gcTime: 0,
  });
  // The key remounts the editor when the school changes, so the edits of one school can't be saved
  // under another. A refetch for the same school leaves typed values alone, because useState takes
  // `initial` only on mount.
  return (
    <AsyncView
      query={stored}
      loading={<Spinner className="mx-auto my-16 size-8 text-accent" />}
      errorTitle="Kop surat belum bisa dimuat"
    >
      {kop => <KopEditor key={idSekolah} idSekolah={idSekolah!} initial={kop} {...rest} />}
    </AsyncView>
  );
}

/**
 * A record stored as 'banner' without an image is read back as 'builder', so that choice lasts
 * only once there is a banner.
 */
const MODES = [
  {
    value: 'builder',
    label: 'Form Builder Kedinasan',
    text: 'Susun teks instansi, nama dinas, nama sekolah, logo ganda (Pemda & Sekolah), dan garis ganda otomatis.',
  },
  {
    value: 'banner',
    label: 'Upload Desain Jadi (Banner)',
    text: 'Unggah 1 gambar utuh desain kop surat dari Canva / Photoshop / Percetakan resmi sekolah.',
  },
] as const;

const PREVIEWS = [
  { value: 'rapor', label: 'Rapor' },
  { value: 'surat', label: 'Surat Dinas' },
] as const;

/**
 * Saving needs an id, so the optional one is replaced by a required one.
 */
interface KopEditorProps extends Omit<MasterKopSettingsProps, 'idSekolah'> {
  idSekolah: string;
  initial: MasterKopConfig;
}

function KopEditor({
  idSekolah,
  initial,
  onSaved,
  hideHeader,
  defaultPreviewType = 'rapor',
}: KopEditorProps) {
  const queries = useQueryClient();
  const [kop, setKop] = useState(initial);
  const [saved, setSaved] = useState(initial);
  const [previewType, setPreviewType] = useState<PreviewType>(defaultPreviewType);
  // Builds the message for a failed save: the reason 'Offline' gives 'Gagal menyimpan data:
  // Offline', and no reason gives 'Gagal menyimpan Master Kop Surat.'
  const [isSaving, saving] = useSaving(
    reason => `Gagal menyimpan ${reason ? `data: ${reason}` : 'Master Kop Surat.'}`,
  );
  // Compared with `saved` and not with `initial`, so that a successful save clears the guard
  // without a reload.
  useUnsaved(Object.keys(changedFields(saved, kop)).length > 0);
  // Merges into the current state and not into the kop of this render: an image may finish reading
  // after more text was typed, and that text would be lost otherwise.
  const change = (changes: Partial<MasterKopConfig>) => setKop(current => ({ ...current, ...changes }));

  async function save() {
    // Settled before the write, because a signature belongs to a person. Renaming 'Siti, M.Pd.' to
    // 'Budi, S.Pd.' empties ttdKepsekUrl, while 'Dr. Siti, M.Pd.' keeps it.
    const next = withOwnSignature(kop, saved);
    const isSaved = await saving(async () => {
      await saveMasterKopConfig(idSekolah, next, saved);
      // Has to follow the write, or the refetch could still bring the old letterhead.
      await queries.invalidateQueries(masterKop(idSekolah));
    });
    // After a failure `saved` stays as it was, so the edits still count as unsaved and can be sent
    // again.
    if (!isSaved) return;
    setSaved(next);
    // Only the signature goes back into the form. Setting the whole of `next` would wipe out what
    // was typed while the save was running; this way it remains and counts as unsaved.
    change({ ttdKepsekUrl: next.ttdKepsekUrl });
    onSaved?.(next);
    void dialogService.fire({
      title: 'Master Kop Tersimpan!',
      text: 'Seluruh modul cetak dokumen di TaviNelo kini otomatis menggunakan desain kop surat ini.',
      icon: 'success',
      timer: 2000,
      showConfirmButton: false,
    });
  }

  const saveButton = (label: string) => (
    <Button variant="primary" icon={Save} busy={isSaving} onClick={save}>
      {isSaving ? 'Menyimpan...' : label}
    </Button>
  );
  // Both forms take the same props, so they can be swapped. The values live in this component, so
  // trying the builder doesn't lose a banner already chosen.
  const Fields = kop.mode === 'banner' ? BannerFields : BuilderFields;

  // A container of its own, so the two columns depend on the width given to the editor and not on
  // that of the window.
  return (
    <div className="@container space-y-4">
      {hideHeader ? (
        <div className="flex flex-wrap items-center gap-3 rounded-card border border-line bg-card px-4 py-3">
          <span className="size-2.5 shrink-0 animate-pulse rounded-full bg-good" />
          <p className="min-w-0 flex-1 basis-48 text-muted text-sm">
            Perubahan Kop langsung tersinkronisasi ke seluruh modul dokumen TaviNelo
          </p>
          {saveButton('Simpan Master Kop')}
        </div>
      ) : (
        <header className="flex flex-wrap items-end gap-x-4 gap-y-3">
          <div className="min-w-0 flex-1 basis-64">
            <Badge tone="accent">Master Print Template</Badge>
            <h1 className="mt-2 text-lg">Master Kop Surat Instansi</h1>
            <p className="text-muted text-sm">
              Satu pusat kendali desain kop surat untuk seluruh modul cetak PDF & fisik di TaviNelo.
            </p>
          </div>
          {saveButton('Simpan Perubahan Master Kop')}
        </header>
      )}
      <div className="grid items-start gap-4 @4xl:grid-cols-12">
        <div className="min-w-0 space-y-4 @4xl:col-span-7">
          <Card title="Pilihan Tipe Kop Surat">
            <ChoiceTiles
              label="Tipe kop surat"
              options={MODES}
              value={kop.mode}
              onChange={mode => change({ mode })}
            />
          </Card>
          <Fields kop={kop} onChange={change} />
        </div>
        <Card
          title="Live Preview Lembar A4"
          className="@4xl:sticky @4xl:top-4 @4xl:col-span-5"
          actions={
            <SegmentedControl
              label="Contoh dokumen"
              options={PREVIEWS}
              value={previewType}
              onChange={setPreviewType}
            />
          }
        >
          <KopPreview kop={kop} type={previewType} />
          <div className="mt-4 flex items-center justify-between gap-3">
            <p className="text-muted text-sm">
              Mode: {kop.mode === 'banner' ? 'Banner Gambar Jadi' : 'Form Builder'}
            </p>
            <Button icon={Save} busy={isSaving} onClick={save}>
              Simpan Kop
            </Button>
          </div>
        </Card>
      </div>
    </div>
  );
}
