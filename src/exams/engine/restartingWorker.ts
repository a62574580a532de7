export type WorkerLike = Pick<Worker, 'postMessage' | 'terminate' | 'onmessage' | 'onerror'>;

interface Answers<Reply> {
  onReply: (reply: Reply) => void;
  /** It could not be loaded, and all that it was given is lost. */
  onFailure: () => void;
}

/** A worker that is started again after it could not be loaded: the connection may be back by the next message. */
export function restartingWorker<Reply>(start: () => WorkerLike, { onReply, onFailure }: Answers<Reply>) {
  let worker: WorkerLike | null = null;
  const run = () => {
    if (worker) return worker;
    const started = start();
    started.onmessage = ({ data }: MessageEvent<Reply>) => onReply(data);
    started.onerror = () => {
      started.terminate();
      worker = null;
      onFailure();
    };
    worker = started;
    return started;
  };
  run();
  return {
    send: (message: unknown, transfer: Transferable[]) => run().postMessage(message, transfer),
    close: () => worker?.terminate(),
  };
}
