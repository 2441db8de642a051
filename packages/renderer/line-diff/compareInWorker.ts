/** Two texts; a comparison may need to know more. */
export interface TextPair {
  older: string;
  newer: string;
}

/** Two texts as they were read: in UTF-8. */
export type ReadTexts<Texts extends TextPair = TextPair, Content = Blob> = Omit<Texts, keyof TextPair> &
  Record<keyof TextPair, Content>;

/** Gives two texts to a worker that was started to compare them, and ends it with its answer. */
export async function compareInWorker<Texts extends TextPair, Result>(
  worker: Worker,
  texts: ReadTexts<Texts>,
): Promise<Result> {
  // The worker may fail before the texts are read.
  const answer = new Promise<Result>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<Result>) => resolve(data);
    worker.onerror = ({ message }) => reject(new Error(message || "Couldn't compare the texts."));
  });
  const ask = async () => {
    const older = await texts.older.arrayBuffer();
    const newer = await texts.newer.arrayBuffer();
    worker.postMessage({ ...texts, older, newer }, [older, newer]);
  };
  try {
    const [result] = await Promise.all([answer, ask()]);
    return result;
  } finally {
    worker.terminate();
  }
}

// A mark at the beginning may be all that differs.
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });

/** In the worker: compares what it is given. What is `moved` of the result need not be copied. */
export function compareForWindow<Texts extends TextPair, Result>(
  compare: (texts: Texts) => Result,
  moved: (result: Result) => Transferable[] = () => [],
): void {
  self.onmessage = ({ data }: MessageEvent<ReadTexts<Texts, ArrayBuffer>>) => {
    const [older, newer] = [decoder.decode(data.older), decoder.decode(data.newer)];
    const result = compare({ ...data, older, newer } as unknown as Texts);
    self.postMessage(result, { transfer: moved(result) });
  };
}
