import { Trash2, Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { dialogService } from '@/core/app/dialogService';
import { SmartSignatureImg } from '@/core/documents/SmartSignatureImg';
import { cleanSignatureFile } from '@/core/documents/signatureImage';
import { messageOf } from '@/core/lib/text';
import { Button } from '@/ui/Button';
import { isAccepted } from '@/ui/fileKinds';
import { IconButton } from '@/ui/IconButton';
import { SignaturePad } from '@/ui/SignaturePad';

const KINDS = 'image/png,image/jpeg,image/webp';

interface UploadInkProps {
  label: string;
  largest: number;
  onImage: (image: string) => void;
}

/** A photographed or scanned signature or stamp, freed of its paper. */
export function UploadInk({ label, largest, onImage }: UploadInkProps) {
  const input = useRef<HTMLInputElement>(null);
  const [isBusy, setBusy] = useState(false);

  async function take(file: File | undefined) {
    if (!file) return;
    setBusy(true);
    try {
      if (!isAccepted(file, KINDS)) throw new Error('Gambar harus berupa PNG, JPG, atau WebP.');
      onImage((await cleanSignatureFile(file, { maxDim: largest })).dataUrl);
    } catch (error) {
      void dialogService.fire({ icon: 'error', title: 'Gambar Tidak Terbaca', text: messageOf(error) });
    } finally {
      setBusy(false);
    }
  }

  return (
    <>
      <input
        ref={input}
        type="file"
        hidden
        accept={KINDS}
        aria-label={label}
        onChange={({ currentTarget }) => {
          void take(currentTarget.files?.[0]);
          // Emptied, so that the same file can be chosen again.
          currentTarget.value = '';
        }}
      />
      <Button
        size="sm"
        icon={Upload}
        busy={isBusy}
        className="shrink-0"
        onClick={() => input.current?.click()}
      >
        {label}
      </Button>
    </>
  );
}

interface InkFieldProps {
  /** Whose signature it is; read aloud. */
  label: string;
  hint: string;
  /** What is stored or was uploaded. */
  image: string;
  onDelete: () => void;
  deleteLabel: string;
  /** The strokes on the pad; null while there are none. */
  onDraw: (png: string | null) => void;
}

/** A signature: what there is, and a pad for a new one. */
export function InkField({ label, hint, image, onDelete, deleteLabel, onDraw }: InkFieldProps) {
  return (
    <>
      <SignaturePad aria-label={label} hint={hint} onChange={onDraw} />
      {image && (
        <div className="flex items-center gap-3 rounded-control border border-line bg-white px-3 py-2">
          <SmartSignatureImg src={image} alt={label} variant="thumb" />
          <span className="min-w-0 flex-1 text-muted text-sm">TTD Aktif (Auto-Trim)</span>
          <IconButton icon={Trash2} label={deleteLabel} variant="danger" onClick={onDelete} />
        </div>
      )}
    </>
  );
}
