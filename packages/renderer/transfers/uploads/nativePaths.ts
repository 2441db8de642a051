/** While so many files are asked for, the window stands still, so the others wait for a moment. */
const atOnce = 25;

/** Where files lie on this computer; the empty string for each that does not, such as a picture out of another program. */
export async function nativePathsOf(files: readonly File[]): Promise<string[]> {
  const paths: string[] = [];
  for (let start = 0; start < files.length; start += atOnce) {
    if (start > 0) await pause();
    paths.push(...ask(files.slice(start, start + atOnce)));
  }
  return paths;
}

/** Where a file lies on this computer, or the empty string. */
export function nativePathOf(file: File): string {
  return ask([file])[0] ?? '';
}

/** Waits until the main process can tell where dropped files lie: it may have heard of them only just now. */
export async function untilPathsAreKnown(file: File): Promise<void> {
  for (let tries = 0; tries < 5 && !nativePathOf(file); tries++) await pause(50);
}

const pause = (duration = 0) => new Promise((resolve) => setTimeout(resolve, duration));

function ask(files: readonly File[]): string[] {
  try {
    return api.getPathsForFiles(files);
  } catch (error) {
    console.warn('[fileUtils] getPathsForFiles failed:', error);
    return files.map(() => '');
  }
}
