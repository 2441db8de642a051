/*
 * Measures the local index with a made-up inventory report of a million rows, and with one of
 * 10,000 rows for comparison. Each report is written to a CSV file, read in by an ingest thread
 * and published to the database, which then answers the timed questions. The import of the same
 * file by the sqlite3 program gives a yardstick for reading in. At the end, the first page is
 * asked for again while other work goes on, and compared with the time that it took alone.
 */
import { execFileSync } from 'node:child_process';
import { createWriteStream, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { InventoryDb } from '../../packages/main/local-index/index.ts';
import type { ingestAnswers } from '../../packages/main/local-index/ingest/ingestThread.ts';
import { indexes, objectTable, trigramTable } from '../../packages/main/local-index/report/reportTables.ts';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { AnsweringThread } from '../../packages/main/threads/answeringThread.ts';
import { formatTime, median, printComparison } from './figures.ts';

const manyRows = 1_000_000;
const fewRows = 10_000;
const fields = [
  'Key',
  'VersionId',
  'Size',
  'LastModifiedDate',
  'StorageClass',
  'ETag',
  'IsLatest',
  'IsDeleteMarker',
  'EncryptionStatus',
];
const folder = mkdtempSync(join(tmpdir(), 'corvane-indexing-'));
const db = new InventoryDb(folder);

/** A report as S3 writes it: half of the keys in one folder, the others in thousands. */
function* linesOf(rows: number): Iterable<string> {
  for (let row = 0; row < rows; row += 1) {
    // The multiplication scatters the beginnings of the names, so the keys do not come in sorted
    // order. Of a million rows, row 1 becomes all/28t5-report-1.parquet. The row number at the end
    // keeps each key unique.
    const name = `${((row * 104_729) % rows).toString(36)}-report-${row}.parquet`;
    const key = row % 2 ? `all/${name}` : `data/year=${2000 + (row % 27)}/part-${row % 5000}/${name}`;
    const time = new Date(1.7e12 + row * 1000).toISOString();
    yield `"${key}","","${(row * 13) % 100_000}","${time}","STANDARD","d41d8cd98f00b204e9800998ecf8427e","true","false","SSE-S3"\n`;
  }
}

async function writeReport(rows: number): Promise<string> {
  const path = join(folder, `${rows}.csv`);
  // The rows are made as the file takes them, so the report is never in memory as a whole.
  await pipeline(Readable.from(linesOf(rows)), createWriteStream(path));
  return path;
}

/** Reads a report in as the program does once it is downloaded. Answers how long that took, and the memory that it needed. */
async function readIn(bucket: string, path: string): Promise<{ time: number; memory: number }> {
  const run = { id: `run-${bucket}-${Date.now()}`, bucket, inventoryId: 'all', fields };
  db.startRun(run);
  const script = new URL('../../packages/main/local-index/ingest/ingestThread.ts', import.meta.url);
  const thread = new AnsweringThread<typeof ingestAnswers>(script);
  // The resident memory is that of the whole process, so only its growth from here on counts. It
  // is sampled every 50 ms, and a shorter peak can be missed.
  const before = process.memoryUsage.rss();
  let memory = 0;
  const watch = setInterval(() => {
    memory = Math.max(memory, process.memoryUsage.rss() - before);
  }, 50);
  const start = performance.now();
  // The order matters: "begin" names the file for the index, "add" reads the report, and the
  // answer to "finish" is what gets published. The time includes publishing, but not the end of
  // the thread.
  await thread.ask('begin', db.placeOf(run.id).reportPath);
  await thread.ask('add', { path, isParquet: false, fields });
  db.publish(run, await thread.ask('finish', undefined as never));
  const time = performance.now() - start;
  clearInterval(watch);
  await thread.end();
  return { time, memory };
}

/** The same with the program that comes with SQLite. */
function importWithSqlite(path: string): number {
  const start = performance.now();
  // The table has to exist before the import, or sqlite3 would create one and take the first row
  // for column names. The indexes come after the rows, so they are built once from the full table.
  const commands = [
    'PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; PRAGMA cache_size = -65536;',
    `${objectTable};`,
    '.mode csv',
    `.import "${path}" objects`,
    'CREATE UNIQUE INDEX versions ON objects (key, version_id);',
    ...indexes.map((index) => `${index};`),
    `${trigramTable};`,
    "INSERT INTO trigrams (trigrams) VALUES ('rebuild');",
  ];
  // Blocks until sqlite3 has ended, so the time includes the start of its process. An exit code
  // other than 0 throws.
  execFileSync('sqlite3', [join(folder, 'sqlite.db')], {
    input: commands.join('\n'),
    stdio: ['pipe', 'ignore', 'inherit'],
  });
  return performance.now() - start;
}

/**
 * Asks one after another, never at once, and the median keeps a few slow answers from deciding the
 * figure.
 */
async function timesOf(ask: () => Promise<unknown>, rounds = 30): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const start = performance.now();
    await ask();
    times.push(performance.now() - start);
  }
  return median(times);
}

/**
 * The outer call fixes the bucket; the function that it returns is what gets timed again and
 * again.
 */
const firstPage = (bucket: string) => () => db.browse({ bucket, prefix: 'all/', limit: 100, offset: 0 });
/** In one key. */
const rare = { bucket: 'many', pattern: '-report-777777', limit: 50 };

console.log(`\nThe local index reads a report of ${inThousands(manyRows)} rows in, and answers from it.\n`);
try {
  const few = await readIn('few', await writeReport(fewRows));
  const path = await writeReport(manyRows);
  const many = await readIn('many', path);
  printComparison('Reading a report in', [
    ['Corvane', many.time],
    ['the import of sqlite3, with the same indexes', importWithSqlite(path)],
  ]);
  console.log(
    `    at most 1.50 times is the goal; ${Math.round(many.memory / 2 ** 20)} MB, for ${inThousands(fewRows)} rows ${Math.round(few.memory / 2 ** 20)} MB`,
  );

  // Kept for later, when the same question is timed beside other work.
  const alone = await timesOf(firstPage('many'));
  printComparison('The first page of a folder with half of all keys', [
    [`of ${inThousands(manyRows)}`, alone],
    [`of ${inThousands(fewRows)}`, await timesOf(firstPage('few'))],
  ]);
  console.log('    at most 2.00 times is the goal');

  // Half of the million keys are in this folder, so the offset of 499,900 leaves exactly the last
  // 100.
  const last = () => db.browse({ bucket: 'many', prefix: 'all/', limit: 100, offset: manyRows / 2 - 100 });
  console.log(`  Its last page${formatTime(await timesOf(last)).padStart(56)}`);

  // The asterisks let the word stand anywhere in the key. Row numbers end at 999,999, so only row
  // 777,777 fits.
  const like = { kind: 'condition', column: 'key', operator: 'glob', value: `*${rare.pattern}*` } as const;
  printComparison('A word that is in one key', [
    ['with the index of its letters', await timesOf(() => db.searchKeys(rare))],
    [
      'with LIKE alone',
      await timesOf(() => db.search({ bucket: 'many', filter: like, limit: 50, offset: 0 }), 5),
    ],
  ]);
  console.log('    at most 0.10 times is the goal');

  let isBusy = true;
  const candidates = { bucket: 'many', prefix: '', olderThanDays: 1, versions: 'current' } as const;
  // Starts one preview after another in the background, until the flag is cleared.
  const preview = (async () => {
    while (isBusy) await db.aggregateLifecycleCandidates(candidates);
  })();
  const besidePreview = await timesOf(firstPage('many'), 100);
  isBusy = false;
  // The flag stops no preview that is under way. Waiting for it keeps it out of the next
  // measurement.
  await preview;
  // Reads the large report into another bucket while the questions go to the first, so the pages
  // asked for stay the same.
  const reading = readIn('other', path);
  const besideReading = await timesOf(firstPage('many'), 1000);
  await reading;
  printComparison('The first page, beside a cost preview', [
    ['beside it', besidePreview],
    ['alone', alone],
  ]);
  printComparison('The first page, beside a report that is read in', [
    ['beside it', besideReading],
    ['alone', alone],
  ]);
  console.log('    at most 3.00 times is the goal');
} finally {
  // The database has its files in this folder, so it is closed before the folder is removed.
  await db.close();
  rmSync(folder, { recursive: true });
}
