export interface SheetCodeReader {
  /** The text of the code in a picture, which belongs to the reader from then on; null when there is none. */
  read(picture: ImageBitmap): Promise<string | null>;
  close(): void;
}

/** One picture after the other, in the order in which they come. */
export function createSheetCodeReader(): SheetCodeReader {
  const worker = new Worker(new URL('./code.worker.ts', import.meta.url), { type: 'module' });
  const waiting: ((text: string | null) => void)[] = [];
  worker.onmessage = ({ data }: MessageEvent<string | null>) => waiting.shift()?.(data);
  // A worker that could not be loaded answers nothing: the sheets are then told apart by hand.
  worker.onerror = () => {
    for (const answer of waiting.splice(0)) answer(null);
  };
  return {
    read: picture =>
      new Promise(resolve => {
        waiting.push(resolve);
        worker.postMessage(picture, [picture]);
      }),
    close: () => worker.terminate(),
  };
}
