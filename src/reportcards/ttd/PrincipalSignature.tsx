/*
 * Edits the principal's signature, the stamp and their sizes, with a preview of how they will
 * stand on the report card. Edits are kept as a layer over the stored letterhead, and strokes on
 * the pad are kept apart from them until saving. Only save() stores anything: it cleans the
 * drawing, sends the changed fields, and then empties both layers and hands the new letterhead to
 * the caller.
 */
import { Save, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import type { MasterKopConfig } from '@/core/documents/masterKop';
import { SmartSignatureImg } from '@/core/documents/SmartSignatureImg';
import { loadCleanSignature } from '@/core/documents/signatureImage';
import { titleOfHead } from '@/core/lib/letterhead';
import { validNipOrEmpty } from '@/core/lib/nip';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { FormSection } from '@/ui/FormSection';
import { IconButton } from '@/ui/IconButton';
import { Notice } from '@/ui/Notice';
import { Slider } from '@/ui/Slider';
import { useUnsaved } from '@/ui/unsaved';
import { tellSaved } from '../settingWrites';
import { InkField, UploadInk } from './InkField';
import { type SignatureFields, saveSignatureFields } from './signatures';

/**
 * Rounding is needed because 1.15 * 100 gives 114.99999999999999, which should read 115%.
 */
const percent = (scale: number) => `${Math.round(scale * 100)}%`;
/**
 * The side of the stamp in pixels at scale 1. At 1.4 it becomes 89.6, rounded to 90.
 */
const STAMP_PX = 64;

interface PrincipalSignatureProps {
  idSekolah: string;
  kop: MasterKopConfig;
  onSaved: (kop: MasterKopConfig) => void;
}

export function PrincipalSignature({ idSekolah, kop, onSaved }: PrincipalSignatureProps) {
  // Only the fields touched since the last save. An empty string is a change too: it means that
  // the image is to be removed.
  const [changes, setChanges] = useState<Partial<SignatureFields>>({});
  // The raw strokes as an image. They take precedence over ttdKepsekUrl in the preview and when
  // saving.
  const [drawn, setDrawn] = useState<string | null>(null);
  /** A new number gives an empty pad. */
  const [pad, setPad] = useState(0);
  const [isSaving, setSaving] = useState(false);
  // The letterhead as it would be after saving, apart from the drawing on the pad.
  const shown = { ...kop, ...changes };
  const change = (next: Partial<SignatureFields>) => setChanges({ ...changes, ...next });
  // Both steps belong together. The new key remounts InkField with an empty pad, and drawn is
  // reset so that the vanished strokes are not saved.
  const clearPad = () => {
    setDrawn(null);
    setPad(pad + 1);
  };
  // Counts touched fields, not differences: a slider moved and put back still counts as unsaved.
  useUnsaved(drawn !== null || Object.keys(changes).length > 0);
  // Scales are fractions that may not hit 1 exactly. The tolerance is smaller than the slider's
  // step of 0.05, so 0.95 and 1.05 are not taken for automatic.
  const isAuto = Math.abs(shown.ttdScale - 1) < 0.01;

  async function save() {
    setSaving(true);
    try {
      // What was drawn last is what the user means.
      const ink = drawn && (await loadCleanSignature(drawn)).dataUrl;
      // The ink is spread last and so replaces an uploaded or deleted signature in changes.
      // Without a drawing nothing is added, and the stored signature stays unless it was changed.
      const next = await saveSignatureFields(idSekolah, { ...changes, ...(ink && { ttdKepsekUrl: ink }) });
      // Reached only after a successful save. On an error the changes and the drawing stay, so the
      // user can try again.
      setChanges({});
      clearPad();
      onSaved(next);
      tellSaved(
        'TTD Kepsek & Stempel Disimpan',
        'Aktifkan centang "TTD Digital" pada toolbar Cetak Rapor untuk menampilkannya di PDF.',
      );
    } catch (error) {
      console.error('Gagal menyimpan TTD Kepsek:', error);
      // Not awaited, so the button is released while the message is still open.
      void dialogService.fire({
        icon: 'error',
        title: 'Gagal Menyimpan',
        text: messageOf(error) || 'Periksa koneksi internet Anda.',
      });
    } finally {
      setSaving(false);
    }
  }

  return (
    <div className="grid gap-6 lg:grid-cols-2 lg:items-start">
      <div>
        <FormSection
          title="TTD Kepala Sekolah / Madrasah"
          note={kop.namaKepsek || 'Sesuai Master Kop Surat'}
          columns={1}
          actions={
            <UploadInk
              label="Upload PNG"
              largest={480}
              onImage={ttdKepsekUrl => {
                // An upload is only a change in the form until save() runs.
                change({ ttdKepsekUrl });
                // Earlier strokes have to go, or they would win over the image that was just
                // uploaded.
                clearPad();
              }}
            />
          }
        >
          <InkField
            key={pad}
            label="Tanda tangan kepala sekolah"
            hint="Gores langsung di kotak putih atau upload PNG transparan."
            image={shown.ttdKepsekUrl}
            onDelete={() => change({ ttdKepsekUrl: '' })}
            deleteLabel="Hapus TTD Kepsek"
            onDraw={setDrawn}
          />
        </FormSection>
        <FormSection
          title="Stempel Sekolah (Opsional)"
          note="Auto-pangkas & hapus latar putih agar tampak natural di rapor."
          columns={1}
          actions={
            <UploadInk label="Upload Stempel" largest={360} onImage={stempelUrl => change({ stempelUrl })} />
          }
        >
          {shown.stempelUrl ? (
            <div className="flex items-center gap-3 rounded-control border border-line bg-white px-3 py-2">
              <img src={shown.stempelUrl} alt="Stempel sekolah" className="size-12 object-contain" />
              <span className="min-w-0 flex-1 text-muted text-sm">Stempel Aktif</span>
              <IconButton
                icon={Trash2}
                label="Hapus Stempel"
                variant="danger"
                onClick={() => change({ stempelUrl: '' })}
              />
            </div>
          ) : (
            <p className="text-muted text-sm">Belum ada stempel diunggah.</p>
          )}
        </FormSection>
      </div>
      <div className="space-y-4">
        <h3 className="font-semibold text-sm">Pratinjau Pengesahan di Rapor (Auto-Fit)</h3>
        <SignedBy
          line="Mengetahui,"
          title={`${titleOfHead(shown)},`}
          name={shown.namaKepsek || `Nama ${titleOfHead(shown)}`}
          nip={shown.nipKepsek}
          image={drawn ?? shown.ttdKepsekUrl}
          scale={shown.ttdScale}
          stamp={{ image: shown.stempelUrl, size: Math.round(STAMP_PX * shown.stempelScale) }}
        />
        {shown.stempelUrl && !shown.ttdKepsekUrl && !drawn && (
          <Notice
            tone="attention"
            action={
              <Button size="sm" onClick={() => change({ ttdKepsekUrl: shown.stempelUrl, stempelUrl: '' })}>
                Pindah ke TTD
              </Button>
            }
          >
            Gambar di atas berasal dari slot Stempel, sedangkan slot TTD Kepala Sekolah masih kosong.
          </Notice>
        )}
        <div>
          <Slider
            label="Ukuran TTD di Rapor"
            min={0.7}
            max={1.5}
            step={0.05}
            value={shown.ttdScale}
            figure={`${percent(shown.ttdScale)}${isAuto ? ' (Auto)' : ''}`}
            onChange={ttdScale => change({ ttdScale })}
          />
          {!isAuto && (
            <Button
              size="sm"
              variant="ghost"
              title="Kembalikan ke ukuran otomatis (100%)"
              onClick={() => change({ ttdScale: 1 })}
            >
              Auto
            </Button>
          )}
          {shown.stempelUrl && (
            <Slider
              label="Ukuran Stempel"
              min={0.7}
              max={1.4}
              step={0.05}
              value={shown.stempelScale}
              figure={percent(shown.stempelScale)}
              onChange={stempelScale => change({ stempelScale })}
            />
          )}
        </div>
        <Button variant="primary" icon={Save} wide busy={isSaving} onClick={save}>
          {isSaving ? 'Menyimpan...' : 'Simpan TTD Kepsek & Stempel'}
        </Button>
      </div>
    </div>
  );
}

/**
 * What a signature block shows, independent of the letterhead, so it can serve for any signer.
 */
interface SignedByProps {
  line?: string;
  title: string;
  name: string;
  /**
   * A number that does not pass validNipOrEmpty is printed as "-".
   */
  nip: string | null;
  /**
   * An empty string shows the placeholder text in place of a signature.
   */
  image: string;
  /**
   * A factor, with 1 for the normal size. It acts on the signature only.
   */
  scale: number;
  /**
   * The size is in pixels and already scaled by the caller. An empty image draws no stamp.
   */
  stamp?: { image: string; size: number };
}

/** A signature as it will stand on the report card. */
export function SignedBy({ line, title, name, nip, image, scale, stamp }: SignedByProps) {
  // The stamp is placed absolutely, so it takes no room and the signature stays centred with or
  // without it. Its multiply blend lets ink beneath it show through.
  return (
    <div className="rounded-control border border-line bg-white px-4 py-5 text-center font-serif text-black text-sm">
      {line && <p>{line}</p>}
      <p>{title}</p>
      <div className="relative mx-auto flex h-18 w-56 items-center justify-center">
        {stamp?.image && (
          <img
            src={stamp.image}
            alt=""
            className="absolute left-2 object-contain opacity-85 mix-blend-multiply"
            style={{ width: stamp.size, height: stamp.size }}
          />
        )}
        {image ? (
          <SmartSignatureImg src={image} alt={`Tanda tangan ${name}`} variant="preview" scale={scale} />
        ) : (
          <span className="text-faint">(Area TTD Digital)</span>
        )}
      </div>
      <p className="font-bold underline">{name}</p>
      <p>NIP. {validNipOrEmpty(nip) || '-'}</p>
    </div>
  );
}
