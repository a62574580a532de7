interface PhotoBounds {
  /** Pixels; a smaller photo keeps its size. Without a height only the width is bounded. */
  width?: number;
  height?: number;
  /** From 0 to 1. */
  quality?: number;
  /** JPEG where the browser can't write it. Only PNG keeps what is transparent. */
  type?: 'image/jpeg' | 'image/webp' | 'image/png';
}

/** The size that a picture takes within bounds, in proportion. */
export function sizeWithin(
  picture: { width: number; height: number },
  {
    width = Number.POSITIVE_INFINITY,
    height = Number.POSITIVE_INFINITY,
  }: Pick<PhotoBounds, 'width' | 'height'>,
) {
  const scale = Math.min(1, width / picture.width, height / picture.height);
  return { width: Math.round(picture.width * scale), height: Math.round(picture.height * scale) };
}

/**
 * Scales a photo down before it is uploaded: phones take pictures of several megabytes. Upright as it was taken, and
 * without the place and device that the camera wrote into it. Fails when the file is no picture that can be read.
 */
export async function shrinkPhoto(
  photo: File,
  { width = 1200, height, quality = 0.75, type = 'image/jpeg' }: PhotoBounds = {},
): Promise<File> {
  const address = URL.createObjectURL(photo);
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode().catch(cause => {
      throw new Error('Foto tidak dapat dibaca. Pilih foto JPG atau PNG.', { cause });
    });
    const size = sizeWithin(
      { width: picture.naturalWidth, height: picture.naturalHeight },
      { width, height },
    );
    const canvas = Object.assign(document.createElement('canvas'), size);
    const surface = canvas.getContext('2d')!;
    if (type !== 'image/png') {
      // JPEG knows no transparency: it would turn black.
      surface.fillStyle = '#ffffff';
      surface.fillRect(0, 0, size.width, size.height);
    }
    surface.drawImage(picture, 0, 0, size.width, size.height);
    const written = (kind: string) =>
      new Promise<Blob | null>(resolve => canvas.toBlob(resolve, kind, quality));
    let blob = await written(type);
    // Browsers that can't write the wanted kind give PNG, many times as large.
    if (blob && blob.type !== type) blob = await written('image/jpeg');
    if (!blob) throw new Error('Foto tidak dapat diperkecil. Silakan coba lagi.');
    const ending = blob.type.replace('image/', '.').replace('jpeg', 'jpg');
    return new File([blob], photo.name.replace(/(\.[^.]*)?$/, ending), { type: blob.type });
  } finally {
    URL.revokeObjectURL(address);
  }
}
