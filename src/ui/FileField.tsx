/*
 * Takes one file from a chooser, a drop or a phone's camera and hands it to the parent through
 * `onChange` once it has passed the checks. Each way in ends in `take`, which tests the kind,
 * shrinks a photo where it can and then tests the size. FileControl draws the field as a square or
 * a wide row and keeps only the drag state and the refs of its hidden inputs. The file itself
 * stays with the parent as `value`; while there is none, the picture at `stored` is shown.
 */
import { Camera, FileText, ImagePlus, Upload, X } from 'lucide-react';
import { type DragEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from './Button';
import { cx } from './cx';
import { Field, type FieldProps, useFieldLink } from './Field';
import { describeKinds, describeSize, isAccepted } from './fileKinds';
import { IconButton } from './IconButton';
import { Spinner } from './Spinner';
import { useMediaQuery } from './useMediaQuery';

interface FileFieldProps extends FieldProps {
  value: File | null;
  /**
   * Gets the checked file, which is the smaller one where `shrink` ran, or null when the chosen
   * file is taken away. A refused file does not arrive here, so the earlier `value` stays.
   */
  onChange: (file: File | null) => void;
  /** Kinds as a file chooser names them: "image/*,.pdf". */
  accept?: string;
  /** In bytes, after `shrink`. */
  largest?: number;
  /** Makes a photo smaller before its size is checked. */
  shrink?: (photo: File) => Promise<File>;
  /** The address of the picture that is stored now; it shows until another is chosen. */
  stored?: string | null;
  /** Takes away what is stored; without it the stored picture can only be replaced. */
  onRemoveStored?: () => void;
  /** The screen's own words for a file of another kind, or one that is too large. */
  refusals?: { kind?: string; size?: string };
  /** Only a square with the photo, for a place beside other fields. Its size comes from `className`. */
  square?: boolean;
  /** Stands in the field while the file is worked on, such as a bar with its count. */
  busy?: ReactNode;
}

/** One file: chosen, dropped or, on phones, photographed. It is checked here and shown before it is sent. */
export function FileField({ accept = 'image/*,.pdf', refusals, error, ...rest }: FileFieldProps) {
  const { label, hint, required, className, value, onChange, largest, shrink, ...control } = rest;
  // The refusal of the last try. It goes before the parent's `error` in the field and is cleared
  // by the next file or by a removal.
  const [problem, setProblem] = useState('');
  const [isPreparing, setPreparing] = useState(false);

  async function take(file: File | undefined) {
    // A drop that holds no file gives undefined; value and message then stay as they are.
    if (!file) return;
    setProblem('');
    // Tested on the file as it was chosen, before `isPreparing` is set, so a file of the wrong
    // kind is neither shrunk nor measured.
    if (!isAccepted(file, accept))
      return setProblem(refusals?.kind ?? `File harus berupa ${describeKinds(accept)}.`);
    setPreparing(true);
    try {
      // Only images are shrunk, and the result is what gets measured. With `largest` at 2,000,000,
      // a photo of 5,000,000 bytes that shrinks to 800,000 passes, while a PDF of 5,000,000 is
      // refused. A size equal to `largest` passes.
      const ready = shrink && file.type.startsWith('image/') ? await shrink(file) : file;
      if (largest && ready.size > largest)
        setProblem(
          refusals?.size ?? `Ukuran file ${describeSize(ready.size)}, paling besar ${describeSize(largest)}.`,
        );
      else onChange(ready);
    } catch (reason) {
      // A failing `shrink` ends here, and the message of its Error is shown to the user as it
      // stands.
      setProblem(reason instanceof Error ? reason.message : 'File tidak dapat dibaca.');
    } finally {
      // Also runs after a refusal or a failure; otherwise the spinner would stay and the buttons
      // would remain blocked.
      setPreparing(false);
    }
  }

  return (
    <Field label={label} hint={hint} error={problem || error} required={required} className={className}>
      <FileControl
        {...control}
        value={value}
        accept={accept}
        largest={largest}
        isPreparing={isPreparing}
        onFile={take}
        onRemove={() => {
          setProblem('');
          // With both a chosen file and a stored picture, removal takes two presses: the first
          // drops the choice and brings the stored picture back, the second calls
          // `onRemoveStored`.
          if (value) onChange(null);
          else control.onRemoveStored?.();
        }}
      />
    </Field>
  );
}

interface FileControlProps
  extends Pick<
    FileFieldProps,
    'value' | 'largest' | 'stored' | 'onRemoveStored' | 'square' | 'busy' | 'disabled' | 'aria-label'
  > {
  accept: string;
  isPreparing: boolean;
  onFile: (file: File | undefined) => void;
  onRemove: () => void;
}

function FileControl({ accept, isPreparing, onFile, ...rest }: FileControlProps) {
  const { value, largest, stored, onRemoveStored, onRemove, square, busy, disabled } = rest;
  const link = useFieldLink();
  const chooser = useRef<HTMLInputElement>(null);
  const camera = useRef<HTMLInputElement>(null);
  const [isOver, setOver] = useState(false);
  const isTouch = useMediaQuery('(pointer: coarse)');
  // A chosen file hides the stored picture even while it has no preview, as with a PDF or before
  // the effect has run. Otherwise the old picture would pass for the new file.
  const preview = usePreview(value) ?? (value ? null : stored);
  const isFilled = Boolean(value || stored);
  const takesPhotos = accept.includes('image/');
  const open = () => chooser.current?.click();

  // Spread on the outer box of both layouts. While disabled there are no handlers, so the box
  // neither lights up nor takes a drop.
  const dropping = disabled
    ? {}
    : {
        onDragOver: (event: DragEvent) => {
          // Without this the browser does not allow a drop here.
          event.preventDefault();
          setOver(true);
        },
        onDragLeave: () => setOver(false),
        onDrop: (event: DragEvent) => {
          // Keeps the browser from opening the dropped file itself.
          event.preventDefault();
          setOver(false);
          // Of several dropped files only the first is taken. A drop bypasses the `accept` of the
          // input, which is why `take` tests the kind itself.
          onFile(event.dataTransfer.files[0]);
        },
      };
  const frame = cx(
    'rounded-control border border-edge transition-colors',
    !isFilled && 'border-dashed',
    isOver && 'border-accent bg-accent-soft',
    link?.['aria-invalid'] && 'border-trouble',
    disabled && 'opacity-50',
  );
  // Index 0 is the chooser, index 1 the camera; the latter is false and draws nothing unless
  // photos are taken on a touch screen. The buttons open these hidden inputs through their refs,
  // so both layouts have to render `inputs`.
  const inputs = [chooser, takesPhotos && isTouch && camera].map(
    (input, index) =>
      input && (
        <input
          key={index === 0 ? 'file' : 'camera'}
          ref={input}
          type="file"
          hidden
          disabled={disabled}
          accept={index === 0 ? accept : 'image/*'}
          capture={index === 0 ? undefined : 'environment'}
          aria-label={index === 0 ? 'File' : 'Foto'}
          onChange={({ currentTarget }) => {
            // The File is read out before the input is emptied, so `take` can go on working with
            // it.
            onFile(currentTarget.files?.[0]);
            // Emptied, so that the same file can be chosen again.
            currentTarget.value = '';
          }}
        />
      ),
  );

  // The square has no room for a name or for `busy`. Its remove button lies beside the large
  // button, since a button may not contain another.
  if (square)
    return (
      <div className="relative size-full min-h-18 min-w-18" {...dropping}>
        <button
          {...link}
          type="button"
          aria-label={rest['aria-label']}
          disabled={disabled || isPreparing}
          onClick={open}
          className={cx(
            frame,
            'grid aspect-square w-full place-items-center overflow-hidden text-muted hover:bg-sunken',
          )}
        >
          {isPreparing ? (
            <Spinner className="size-5" />
          ) : preview ? (
            <img src={preview} alt="" className="size-full object-cover" />
          ) : (
            <ImagePlus className="size-6" aria-hidden />
          )}
        </button>
        {(value || (stored && onRemoveStored)) && !disabled && (
          <IconButton
            icon={X}
            label="Hapus foto"
            size="sm"
            variant="quiet"
            className="absolute -top-2 -right-2 rounded-full"
            onClick={onRemove}
          />
        )}
        {inputs}
      </div>
    );

  // `busy` goes before a file, and a file before the empty state. The inputs stand outside that
  // choice and stay mounted through all three.
  return (
    <div className={cx(frame, 'flex min-h-24 items-center gap-3 bg-card p-2.5')} {...dropping}>
      {busy ? (
        <div className="min-w-0 flex-1 px-1.5">{busy}</div>
      ) : isFilled ? (
        <>
          <span className="grid size-16 shrink-0 place-items-center overflow-hidden rounded-control bg-sunken text-muted">
            {preview ? (
              <img src={preview} alt="Pratinjau" className="size-full object-cover" />
            ) : (
              <FileText className="size-7" aria-hidden />
            )}
          </span>
          <span className="min-w-0 flex-1 text-sm">
            <span className="block truncate font-medium">{value?.name ?? 'File tersimpan'}</span>
            <span className="flex items-center gap-2 text-muted tabular-nums">
              {value && describeSize(value.size)}
              <Button
                {...link}
                size="sm"
                busy={isPreparing}
                disabled={disabled}
                onClick={open}
                className="mt-1"
              >
                Ganti
              </Button>
            </span>
          </span>
          {(value || onRemoveStored) && (
            <IconButton icon={X} label="Hapus file" disabled={disabled} onClick={onRemove} />
          )}
        </>
      ) : (
        <div className="flex flex-1 flex-wrap items-center justify-center gap-x-3 gap-y-1.5">
          {takesPhotos && isTouch && (
            <Button
              icon={Camera}
              disabled={disabled || isPreparing}
              onClick={() => camera.current?.click()}
              className="flex-1"
            >
              Ambil Foto
            </Button>
          )}
          <Button
            {...link}
            icon={Upload}
            busy={isPreparing}
            disabled={disabled}
            onClick={open}
            className={cx(isTouch && 'flex-1')}
          >
            Pilih File
          </Button>
          <span className={cx('text-muted text-sm', isTouch && 'w-full text-center')}>
            {!isTouch && 'atau seret ke sini · '}
            {describeKinds(accept)}
            {largest && `, maks. ${describeSize(largest)}`}
          </span>
        </div>
      )}
      {inputs}
    </div>
  );
}

/** The address of a chosen picture, for as long as it is shown. */
function usePreview(file: File | null): string | null {
  // The address is kept together with its file, so that a render can tell whether the two still
  // belong together.
  const [preview, setPreview] = useState<{ file: File; address: string } | null>(null);
  useEffect(() => {
    if (!file?.type.startsWith('image/')) return;
    const address = URL.createObjectURL(file);
    setPreview({ file, address });
    // Runs when the file changes or the field goes away. Without it the browser would hold the
    // picture in memory for as long as the page lives.
    return () => URL.revokeObjectURL(address);
  }, [file]);
  // When the file changes from A to B, the first render still finds A's address in the state, and
  // the effect is about to revoke it. The comparison gives null until B's address is set.
  return preview?.file === file ? (preview?.address ?? null) : null;
}
