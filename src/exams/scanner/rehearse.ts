import { createSheetReader } from '../engine/reader';
import { createSheetCodeReader } from './sheetCode';

/** Reads a blank picture with all that reads sheets: afterwards the device has every file of it. */
export async function rehearse(): Promise<void> {
  const [reader, codes] = [createSheetReader(), createSheetCodeReader()];
  const [width, height] = [64, 64];
  const data = new Uint8ClampedArray(4 * width * height).fill(255);
  try {
    await Promise.all([
      codes.read(await createImageBitmap(new ImageData(data.slice(), width, height))),
      reader.readFrame(
        { width, height, data },
        { exam: { jumlah_soal: 10, opsi_jawaban: 4 }, templateMode: 'tavinelo_qr' },
      ),
    ]);
  } finally {
    reader.close();
    codes.close();
  }
}
