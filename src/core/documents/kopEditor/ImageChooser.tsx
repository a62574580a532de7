import { type ReactNode, useRef } from 'react';
import { dialogService } from '../../app/dialogService';
import { readAsDataUrl } from '../../lib/files';

const LARGEST_FILE = 3 * 1024 * 1024;

/** Keeps an image inside the record itself, so that documents print it without another request. */
async function readImage(file: File): Promise<string | null> {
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
    return await readAsDataUrl(file);
  } catch {
    void dialogService.fire({ title: 'Error', text: 'Gagal membaca file gambar.', icon: 'error' });
    return null;
  }
}

interface ImageChooserProps {
  /** What the image is, read aloud. */
  label: string;
  onImage(dataUrl: string): void;
  /** Draws the button that opens the file chooser. */
  children(open: () => void): ReactNode;
}

export function ImageChooser({ label, onImage, children }: ImageChooserProps) {
  const input = useRef<HTMLInputElement>(null);

  async function take(files: FileList | null) {
    const file = files?.[0];
    const image = file && (await readImage(file));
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
