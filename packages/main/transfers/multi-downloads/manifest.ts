import { existsSync } from 'node:fs';
import { open, rename } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { DownloadEntry, MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { readLines } from '../../disk/readLines.ts';

/** An entry and its place in the manifest, which it keeps. */
export interface ManifestEntry {
  index: number;
  entry: DownloadEntry;
}

type Head = Pick<MultiDownloadJob, 'bucketName' | 'output' | 'destination'> & {
  version: 1;
  jobId: string;
};

const lastLine = ']}';
/** In characters. */
const chunkLength = 64 * 1024;

/**
 * Writes the list of what a job downloads, in one step. It is one JSON text, but with a line for each entry, so that
 * nobody has to hold it whole. In the place of an entry that was left out stands null.
 */
export async function writeManifest(
  path: string,
  job: Pick<MultiDownloadJob, 'id' | 'bucketName' | 'output' | 'destination'>,
  entries: Iterable<DownloadEntry | null> | AsyncIterable<DownloadEntry | null>,
): Promise<void> {
  const { id: jobId, bucketName, output, destination } = job;
  const head: Head = { version: 1, jobId, bucketName, output, destination };
  const temporary = `${path}.tmp`;
  {
    await using file = await open(temporary, 'w', 0o600);
    let text = `${JSON.stringify(head).slice(0, -1)},"entries":[`;
    let separator = '\n';
    for await (const entry of entries) {
      text += separator + JSON.stringify(entry);
      separator = ',\n';
      if (text.length < chunkLength) continue;
      await file.appendFile(text);
      text = '';
    }
    await file.appendFile(`${text}\n${lastLine}\n`);
    await file.sync();
  }
  await rename(temporary, path);
}

/** Reads the entries one by one. Fails when these are not, or not all, the job's. */
export async function* readManifest(path: string, jobId: string): AsyncGenerator<ManifestEntry> {
  let index = -1;
  let isWhole = false;
  try {
    for await (const line of readLines(path)) {
      if (index === -1) {
        const isAlone = line.endsWith(lastLine);
        const { version, jobId: owner, entries } = JSON.parse(isAlone ? line : line + lastLine);
        if (version !== 1 || owner !== jobId) break;
        index = 0;
        // Earlier versions wrote one line.
        if (isAlone) for (const entry of entries) yield { index: index++, entry };
        isWhole = isAlone;
      } else if (line === lastLine) isWhole = true;
      else {
        const entry: DownloadEntry | null = JSON.parse(line.endsWith(',') ? line.slice(0, -1) : line);
        if (entry) yield { index, entry };
        index++;
      }
    }
  } catch (error) {
    const folder = dirname(path);
    if (existsSync(folder)) throw damaged(error);
    throw new Error(
      `${folder} is not there. If it is on another disk, connect that one, then resume the download.`,
    );
  }
  if (!isWhole) throw damaged();
}

function damaged(cause?: unknown): Error {
  const message =
    'The download manifest is missing or damaged; review the selection and start a new download.';
  return new Error(message, { cause });
}
