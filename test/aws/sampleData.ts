/*
 * Creates buckets through the given client and uploads generated texts, logs and pictures. Each
 * bucket has its own chain of steps, creation first, and the chains run side by side; a failure in
 * one rejects the whole call. The readings start once all chains are done and go on in the
 * background.
 */
import {
  type BucketLocationConstraint,
  CreateBucketCommand,
  DeleteObjectCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { drawLogo, pictures } from './sampleData/pictures.ts';
import { accessLog, documents, priceLists, website } from './sampleData/texts.ts';

type Content = string | Buffer | (() => Promise<Buffer>);

/**
 * Looked up by what follows the last dot of a key; an ending not listed here leaves the content
 * type undefined.
 */
const types: Record<string, string> = {
  css: 'text/css',
  csv: 'text/csv',
  html: 'text/html',
  json: 'application/json',
  log: 'text/plain',
  md: 'text/markdown',
  png: 'image/png',
  txt: 'text/plain',
};

/**
 * Fills an empty AWS with the storage of a small photo studio: five buckets in three Regions. The 5,000
 * readings of its weather station are still on their way when this returns; `complete` waits for them.
 */
export async function fillWithSampleData(client: S3Client): Promise<{ complete: Promise<void> }> {
  // Without a region no configuration is sent, and the bucket lands in us-east-1, which S3 does
  // not take as a location constraint.
  const create = (Bucket: string, region?: BucketLocationConstraint) =>
    client.send(
      new CreateBucketCommand({
        Bucket,
        ...(region && { CreateBucketConfiguration: { LocationConstraint: region } }),
      }),
    );
  // Starts `atOnce` runs that share the list `left`. `shift` is synchronous, so no file is taken
  // twice, and a run ends when the list is empty. Content given as a function is made only when
  // its turn comes.
  const fill = (Bucket: string, files: Record<string, Content>, atOnce = 4) => {
    const left = Object.entries(files);
    const putOneByOne = async () => {
      for (let next = left.shift(); next; next = left.shift()) {
        const [Key, content] = next;
        const Body = typeof content === 'function' ? await content() : content;
        await client.send(
          new PutObjectCommand({ Bucket, Key, Body, ContentType: types[Key.split('.').pop()!] }),
        );
      }
    };
    return Promise.all(Array.from({ length: atOnce }, putOneByOne));
  };

  const photos = async () => {
    await create('nordlicht-photos', 'eu-central-1');
    await fill('nordlicht-photos', pictures);
  };
  const papers = async () => {
    const Bucket = 'nordlicht-documents';
    await create(Bucket, 'eu-central-1');
    // Has to come before the uploads, or each price list would replace the one before instead of
    // adding a version.
    await client.send(
      new PutBucketVersioningCommand({ Bucket, VersioningConfiguration: { Status: 'Enabled' } }),
    );
    await fill(Bucket, documents);
    // One call after another, since a single `fill` does not keep an order and an object can hold
    // a key only once.
    for (const priceList of priceLists) await fill(Bucket, { 'Price list.csv': priceList });
    await fill(Bucket, { 'Price list (old).csv': priceLists[0]! });
    await client.send(new DeleteObjectCommand({ Bucket, Key: 'Price list (old).csv' }));
  };
  const site = async () => {
    await create('nordlicht-website');
    await fill('nordlicht-website', { ...website, 'assets/logo.png': drawLogo });
  };
  const logs = async () => {
    await create('nordlicht-logs', 'us-west-2');
    // Day numbers past the end of January roll over, so these run from 1 January to 28 February.
    const days = Array.from({ length: 59 }, (_, day) =>
      new Date(Date.UTC(2026, 0, 1 + day)).toISOString().slice(0, 10),
    );
    await fill(
      'nordlicht-logs',
      Object.fromEntries(days.map((day) => [`website/${day.replaceAll('-', '/')}.log`, accessLog(day)])),
    );
  };
  await Promise.all([photos(), papers(), site(), logs(), create('nordlicht-weather-station')]);

  const complete = fill('nordlicht-weather-station', weatherReadings()).then(() => {});
  // Marks the rejection as handled, which keeps Node from ending the process; `complete` itself
  // still rejects for those who await it.
  complete.catch(() => {}); // the AWS may be stopped before it is done
  return { complete };
}

/** One every ten minutes. */
function weatherReadings(): Record<string, string> {
  return Object.fromEntries(
    Array.from({ length: 5000 }, (_, index) => {
      // Minutes roll over into hours and days: index 150 is minute 1500, so 2026-02-02T01:00, with
      // the colon replaced in the key.
      const time = new Date(Date.UTC(2026, 1, 1, 0, index * 10)).toISOString().slice(0, 16);
      // A daily wave, as 144 readings make 24 hours, on top of a slower drift; values stay between
      // -1 and 17. Index 36, at 06:00, gives 14.2.
      const celsius = (8 + 6 * Math.sin((index / 72) * Math.PI) + 3 * Math.sin(index / 500)).toFixed(1);
      return [`readings/${time.replace(':', '-')}.json`, `{ "time": "${time}Z", "celsius": ${celsius} }\n`];
    }),
  );
}
