/*
 * Times uploads and downloads of one big file and of many small ones, by the program and by other
 * clients, against one local server. The files, the server and the app are set up first, then each
 * task runs for several rounds with the clients taking turns, and what arrived is counted before a
 * time is accepted. A client that fails drops out of that task while the rest go on. An end signal
 * aborts the commands and wins the race against the measuring, so that the set-up is still
 * disposed of before the process exits.
 */
import { randomBytes } from 'node:crypto';
import { mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setDefaultCACertificates } from 'node:tls';
import { HeadObjectCommand, paginateListObjectsV2, S3Client } from '@aws-sdk/client-s3';
import { onEndSignal } from '../../scripts/lib/processes.ts';
import { makeCertificate } from '../support/certificates.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { bareClient } from './clients/bare.ts';
import { installedCommands } from './clients/commands.ts';
import { programClient } from './clients/program.ts';
import type { TransferClient } from './clients/transferClient.ts';
import { median, printComparison, printLoad } from './figures.ts';
import { meanwhileContent, measureMeanwhile } from './meanwhile.ts';
import { type Load, watchLoad } from './programLoad.ts';
import { makeTransferFiles } from './transferFiles.ts';
import { startTransferServer } from './transferServer.ts';

const bucket = 'bench';
const toDownload = 'big.bin';
/** In milliseconds: how much later each answer comes. */
const delay = Number(process.argv.find((argument) => argument.startsWith('--delay='))?.split('=')[1] ?? 0);
/**
 * Rounds with a delay take longer, so less is moved: 1 GiB and 500 small files instead of 2 GiB
 * and 2,000. Without the argument the delay is 0, which counts as none.
 */
const bigSize = (delay ? 1 : 2) * 1024 ** 3;
const smallCount = delay ? 500 : 2000;
const smallFolder = 'small/';
const rounds = 3;
/** As nearly all storages are reached, but then bare Node.js cannot take part. */
const isSecure = process.argv.includes('--https');

/**
 * The client measures its own time, so the check of what arrived is not part of it.
 */
interface Task {
  what: string;
  /** Answers the time taken, and fails when not everything has arrived. The name is a new one each time. */
  perform(client: TransferClient, name: string): Promise<number>;
}

// Measures the program beside others that move the same files to and from the same server.
console.log(`
Corvane and other programs take turns at a small S3 server on this computer, which throws away what it gets (the median
of ${rounds} times). ${isSecure ? 'All speak HTTPS.' : 'Bare Node.js shows what the server can do.'} The others' times include their start. Other programs that run
meanwhile spoil the figures.${delay ? ` Each answer comes ${delay} ms late, as from a storage far away.` : ''}
`);
/**
 * Serves twice: it stops the commands that were given its signal, and it tells errors that follow
 * an interruption from real ones.
 */
const ending = new AbortController();
/**
 * This promise can only reject, so in a race it matters just when a signal comes.
 */
const interrupted = new Promise<never>((_, reject) => {
  onEndSignal((signal) => {
    ending.abort();
    reject(signal);
  });
});
interrupted.catch(() => {}); // it may come before anybody waits for it
try {
  await compare();
} catch (error) {
  if (!ending.signal.aborted) throw error;
  process.exit(1); // what was interrupted may still be waiting for something
}

async function compare(): Promise<void> {
  // Declared first and so disposed of last: the server and the app, which use this folder, are
  // closed before it is deleted.
  using files = makeTransferFiles(bigSize, smallCount);
  const certificate = isSecure
    ? makeCertificate({ name: 'bench', hosts: ['localhost'], ca: true })
    : undefined;
  const certificateFile = certificate && join(files.folder, 'certificate.pem');
  if (certificate) {
    writeFileSync(certificateFile!, certificate.cert);
    // Makes the S3 client of this process accept the server's certificate. The app and the
    // commands are told of it by the path of the file instead.
    setDefaultCACertificates([certificate.cert]);
  }
  await using server = await startTransferServer(
    { [bucket]: { [toDownload]: { length: bigSize }, ...smallObjects(), ...meanwhileContent } },
    { certificate, delay },
  );
  const client = new S3Client({ ...server, forcePathStyle: true });
  // The program may read and write in the system's temporary folder.
  await using app = await launchApp({
    env: { TMPDIR: files.folder, NODE_EXTRA_CA_CERTS: certificateFile },
  });
  const program = programClient(app, bucket);
  const others = await installedCommands({
    server,
    bucket,
    certificate: certificateFile,
    signal: ending.signal,
  });
  if (!isSecure) others.push(bareClient(client, bucket));
  const tasks: Task[] = [
    {
      what: `Uploading ${bigSize / 1024 ** 3} GiB`,
      async perform(by, name) {
        const time = await by.uploadFile(files.big, name);
        // The server is asked what it has, rather than the client what it believes it sent.
        const { ContentLength } = await client.send(new HeadObjectCommand({ Bucket: bucket, Key: name }));
        return expectAll(time, ContentLength, bigSize);
      },
    },
    {
      what: `Downloading ${bigSize / 1024 ** 3} GiB`,
      async perform(by, name) {
        const file = join(files.folder, name);
        const time = await by.downloadFile(toDownload, file);
        const { size } = statSync(file);
        // Removed before the check, so that a file that came short does not take up room in later
        // rounds either.
        rmSync(file);
        return expectAll(time, size, bigSize);
      },
    },
    {
      what: `Uploading ${smallCount.toLocaleString('en')} files of 16 KiB`,
      async perform(by, name) {
        const time = await by.uploadFolder(files.small, `${name}/`);
        let count = 0;
        const list = { Bucket: bucket, Prefix: `${name}/` };
        // A listing comes in pages, of at most 1,000 keys on S3, so the counts of all pages are
        // added up.
        for await (const page of paginateListObjectsV2({ client }, list)) count += page.KeyCount ?? 0;
        return expectAll(time, count, smallCount);
      },
    },
    {
      what: `Downloading ${smallCount.toLocaleString('en')} files of 16 KiB into a folder`,
      async perform(by, name) {
        const folder = join(files.folder, name);
        // Made before the client starts, so it costs no one time.
        mkdirSync(folder);
        const time = await by.downloadFolder(smallFolder, folder);
        const arrived = readdirSync(folder, { recursive: true, withFileTypes: true });
        rmSync(folder, { recursive: true });
        return expectAll(time, arrived.filter((entry) => entry.isFile()).length, smallCount);
      },
    },
  ];
  const measure = async () => {
    await signInToServer(app.page, server);
    await openBucket(app.page, bucket);
    for (const task of tasks) await measureTask(task, app, program, others);
    if (!delay) await measureMeanwhile(app, bucket, join(files.folder, 'meanwhile'));
  };
  // The race does not stop the measuring. It lets this function end, and with it the app and the
  // server that the measuring needs.
  await Promise.race([measure(), interrupted]);
}

/** Lets everybody do a task in turn. Whoever fails is left out from then on. */
async function measureTask(
  { what, perform }: Task,
  app: RunningApp,
  program: TransferClient,
  others: TransferClient[],
): Promise<void> {
  // A Map keeps the order of insertion, so the program goes first in each round, and a client may
  // be deleted while the loop runs over it.
  const times = new Map([program, ...others].map((client) => [client, [] as number[]]));
  const loads: Load[] = [];
  for (let round = 0; round < rounds; round += 1) {
    for (const [client, taken] of times) {
      // False for the other clients, as the load is watched for the program alone.
      const loadSoFar = client === program && (await watchLoad(app));
      try {
        // Round and client make the name unique, and dashes replace the spaces: "Uploading 2 GiB"
        // in round 0 begins with "Uploading-2-GiB-0-".
        taken.push(await perform(client, `${what} ${round} ${client.name}`.replaceAll(' ', '-')));
      } catch (error) {
        // After an interruption the error says nothing about the client, so it is passed on
        // instead of being printed as a failure.
        ending.signal.throwIfAborted();
        // Its times from earlier rounds go too, so it is missing from the comparison of this task.
        // The next task tries it again.
        times.delete(client);
        console.log(`  ${what}: ${client.name} failed. ${(error as Error).message.split('\n')[0]}`);
        process.exitCode = 1;
      }
      if (loadSoFar) loads.push(await loadSoFar());
    }
  }
  printComparison(
    what,
    [...times].map(([{ name }, taken]) => [name, median(taken)]),
  );
  if (times.has(program)) printLoad(loads);
}

/** With content, as what has arrived is compared with it. */
function smallObjects(): Record<string, Buffer> {
  return Object.fromEntries(
    Array.from({ length: smallCount }, (_, index) => [`${smallFolder}${index}.bin`, randomBytes(16 * 1024)]),
  );
}

/**
 * An undefined count, as from a reply without a length, fails as well.
 */
function expectAll(time: number, arrived: number | undefined, sent: number): number {
  if (arrived !== sent) throw new Error(`Only ${arrived} of ${sent} have arrived.`);
  return time;
}
