import type { PageNotice } from '../windows/messages.ts';

/**
 * The local paths of files that were dropped or picked; the empty string for each that has none. Only the main process
 * can know them, and the answer is needed at once: it looks at `files` while the script stands still here, and sets
 * `paths`.
 */
export function pathsForFiles(files: readonly File[]): string[] {
  // biome-ignore lint/style/useConst: set by the main process at the statement below.
  let paths: string[] = [];
  // biome-ignore lint/suspicious/noDebugger: this is where the main process answers.
  debugger;
  return files.map((_, index) => paths[index] ?? '');
}

/**
 * Tells when files are on their way into the page, since being ready to answer for their paths costs speed:
 * from the start of a drag or a click on a file field until shortly after the files have arrived.
 */
export function tellOfFiles(notify: (notice: PageNotice) => void): void {
  let expecting = false;
  let end: ReturnType<typeof setTimeout> | undefined;
  const tell = (expected: boolean) => {
    if (expected !== expecting) notify({ kind: 'files', expected });
    expecting = expected;
  };
  const expect = () => {
    clearTimeout(end);
    tell(true);
  };
  const done = () => {
    clearTimeout(end);
    end = setTimeout(tell, 5_000, false);
  };
  const onFileField = (event: Event, then: () => void) => {
    if (event.target instanceof HTMLInputElement && event.target.type === 'file') then();
  };
  addEventListener('dragenter', (event) => event.dataTransfer?.types.includes('Files') && expect(), true);
  addEventListener('click', (event) => onFileField(event, expect), true);
  for (const type of ['drop', 'dragend']) addEventListener(type, done, true);
  for (const type of ['change', 'cancel']) addEventListener(type, (event) => onFileField(event, done), true);
  addEventListener('dragleave', (event) => event.relatedTarget === null && done(), true);
}
