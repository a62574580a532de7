/*
 * Takes the place of a camera picture that can't be had: it tells why and offers a typed code, a
 * photo or another try. Typed codes and those found on a photo leave by the same onCode, but a
 * given onPhoto gets the photo unread. The photo button only clicks a hidden file input, whose
 * change event starts the reading. A problem with a photo covers the camera's reason until another
 * photo is chosen.
 */
import { ArrowRight, CameraOff, ImageUp, RotateCw } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { Button } from '@/ui/Button';
import { IconButton } from '@/ui/IconButton';
import { TextField } from '@/ui/TextField';
import { messageOf } from '../lib/text';
import { readCodeOnPhoto } from './codeReader';
import { CAMERA_DENIED } from './useTaviScanner';

export interface CameraRefusal {
  title?: string;
  /** In place of the reason that the device gives. */
  text?: string;
  /** The same where the user or the system has denied the camera. */
  deniedText?: string;
  /** A way out, such as a button back. */
  action?: ReactNode;
}

interface NoCameraProps {
  reason: string | null;
  refusal?: CameraRefusal;
  /** Left out where no code can be typed. */
  codeLabel?: string;
  onCode: (code: string) => void;
  onPhoto?: (photo: File) => void;
  onRetry: () => void;
}

/** Stands where the picture would be, as large, and takes codes in other ways. */
export function NoCamera({ reason, refusal, codeLabel, onCode, onPhoto, onRetry }: NoCameraProps) {
  const [code, setCode] = useState('');
  const [isReading, setReading] = useState(false);
  const [problem, setProblem] = useState('');
  const chooser = useRef<HTMLInputElement>(null);

  // The file is taken from the input's list before this runs, so emptying the input does not lose
  // it.
  async function readPhoto(photo: File | undefined) {
    // Emptied, so that the same photo can be chosen again.
    chooser.current!.value = '';
    // Without a file nothing changes, and an earlier problem stays on view.
    if (!photo) return;
    setProblem('');
    // A screen that takes photos itself needs no decoder here, and the button never turns busy.
    if (onPhoto) return onPhoto(photo);
    setReading(true);
    try {
      // Null stands for no code or no picture; a decoder that can't be loaded throws, and the
      // catch shows that message instead.
      const found = await readCodeOnPhoto(photo);
      if (found) onCode(found);
      else setProblem('Tidak ada kode yang terbaca pada foto ini.');
    } catch (error) {
      setProblem(messageOf(error));
    } finally {
      setReading(false);
    }
  }

  // The first text that isn't empty wins: the photo's problem, deniedText only if the reason is
  // CAMERA_DENIED, then text, the reason itself and last the fixed sentence.
  return (
    <div className="absolute inset-0 flex flex-col justify-center gap-3 overflow-y-auto rounded-card border border-attention-line bg-attention-soft p-4">
      <div role="alert" className="text-sm">
        <p className="flex items-center gap-2 font-semibold text-attention">
          <CameraOff className="size-5 shrink-0" aria-hidden />
          {refusal?.title ?? 'Kamera Tidak Tersedia'}
        </p>
        <p className="mt-1">
          {problem ||
            (reason === CAMERA_DENIED && refusal?.deniedText) ||
            refusal?.text ||
            reason ||
            'Pastikan izin kamera telah diberikan.'}
        </p>
      </div>
      {codeLabel && (
        <form
          className="flex gap-2"
          onSubmit={event => {
            event.preventDefault();
            // React events climb the component tree, even out of a portal, so a form around this
            // one would hear the submit, too.
            event.stopPropagation();
            // Blanks alone send nothing, though the field is emptied all the same.
            if (code.trim()) onCode(code.trim());
            setCode('');
          }}
        >
          <TextField
            aria-label={codeLabel}
            placeholder={codeLabel}
            value={code}
            onChange={setCode}
            className="flex-1"
            autoComplete="off"
          />
          <IconButton icon={ArrowRight} label="Kirim kode" type="submit" variant="quiet" />
        </form>
      )}
      <div className="flex flex-wrap gap-2 *:flex-1 *:whitespace-nowrap *:px-2">
        <Button icon={ImageUp} busy={isReading} onClick={() => chooser.current?.click()}>
          Unggah Foto
        </Button>
        <Button icon={RotateCw} onClick={onRetry}>
          Coba Lagi
        </Button>
        {refusal?.action}
      </div>
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        hidden
        aria-label="Foto kode"
        onChange={event => readPhoto(event.target.files?.[0])}
      />
    </div>
  );
}
