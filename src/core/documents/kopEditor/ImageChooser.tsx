import { type ReactNode, useRef } from 'react';
import { dialogService } from '../../app/dialogService';
import { readAsDataUrl } from '../../lib/files';
import { shrinkPhoto } from '../../lib/photos';

const LARGEST_FILE = 3 * 1024 * 1024;

/** As large as the covers of report cards print a logo. */
const LOGO = { width: 512, height: 512, type: 'image/png' } as const;

/** Every device keeps the letterhead: two logos as they come from a designer would fill its store. */
async function smallLogo(file: File): Promise<File> {
  // What the browser can't redraw stays as it is.
  const small = await shrinkPhoto(file, LOGO).catch(() => file);
  return small.size < file.size ? small : file;
}

/** Keeps an image inside the record itself, so that documents print it without another request. */
async function readImage(file: File, isLogo: boolean): Promise<string | null> {
  if (file.size > LARGEST_FILE) {
    void dialogService.fire({
      title: 'File Terlalu Besar',
      text: 'Maksimal ukuran file gambar adalah 3MB.',
      icon: 'warning',
    });
    return null;
  }
  try {
    if (!file.type.startsWith('image/')) throw new Error(`Not an image: ${file.type}`);
    return await readAsDataUrl(isLogo ? await smallLogo(file) : file);
  } catch {
    void dialogService.fire({ title: 'Error', text: 'Gagal membaca file gambar.', icon: 'error' });
    return null;
  }
}

interface ImageChooserProps {
  /** What the image is, read aloud. */
  label: string;
  isLogo?: boolean;
  onImage(dataUrl: string): void;
  /** Draws the button that opens the file chooser. */
  children(open: () => void): ReactNode;
}

export function ImageChooser({ label, isLogo = false, onImage, children }: ImageChooserProps) {
  const input = useRef<HTMLInputElement>(null);

  async function take(files: FileList | null) {
    const file = files?.[0];
    const image = file && (await readImage(file, isLogo));
    // Emptied, so that the same file can be chosen again.
    if (input.current) input.current.value = '';
    if (image) onImage(image);
  }

  return (
    <>
      <input
        ref={input}
        type="file"
        accept="image/*"
        hidden
        aria-label={label}
        onChange={event => take(event.target.files)}
      />
      {children(() => input.current?.click())}
    </>
  );
}
