import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { programClient } from './clients/program.ts';
import { median, printComparison } from './figures.ts';
import { startTransferServer } from './transferServer.ts';

const bucket = 'bench';
const key = 'film.mp4';
const length = 1024 ** 3;
const rounds = 5;

console.log(`
Corvane opens an object of 1 GiB in the user's own program, which does nothing here, and downloads the same object (the
median of ${rounds} times). Other programs that run meanwhile spoil the figures.
`);
const folder = mkdtempSync(join(tmpdir(), 'corvane-bench-'));
try {
  // An empty script ends at once with success. It needs the executable mode, and its folder comes
  // first in `PATH` below, so that a search for `xdg-open` finds it before the system's own.
  writeFileSync(join(folder, 'xdg-open'), '#!/bin/sh\n', { mode: 0o755 });
  await using server = await startTransferServer({ [bucket]: { [key]: { length } } });
  await using app = await launchApp({
    env: { TMPDIR: folder, PATH: `${folder}${delimiter}${process.env.PATH}` },
  });
  await signInToServer(app.page, server);
  await openBucket(app.page, bucket);
  const program = programClient(app, bucket);
  const times = { opening: [] as number[], downloading: [] as number[] };
  for (let round = 0; round < rounds; round += 1) {
    times.opening.push(
      await app.page.evaluate(
        async (object) => {
          const begun = performance.now();
          const reply = await api.editInPlaceStart(object);
          // Taken before the session is stopped, so that stopping isn't counted.
          const time = performance.now() - begun;
          if (!reply.success) throw new Error(reply.error);
          await api.editInPlaceStop({ sessionId: reply.session.id });
          return time;
        },
        { bucket, key },
      ),
    );
    const file = join(folder, 'downloaded');
    times.downloading.push(await program.downloadFile(key, file));
    rmSync(file);
  }
  printComparison('Opening 1 GiB', [
    ['in the user’s program', median(times.opening)],
    ['the download alone', median(times.downloading)],
  ]);
} finally {
  rmSync(folder, { recursive: true });
}
