import type { S3Client } from '@aws-sdk/client-s3';
import { listPage } from '../../s3/listing/listPage.ts';

/** Where the reports of one inventory arrive. */
interface InventoryPlace {
  sourceBucket: string;
  inventoryId: string;
  destination: { bucket: string; prefix?: string | undefined };
}

/** The newest report, by the folder that it has arrived in. */
export interface ManifestPointer {
  manifestKey: string;
  /** The folder's name, which is the time of the report. */
  timestamp: string;
}

/** S3 keeps the lists themselves in folders with other names. */
const deliveryFolder = /^\d{4}-\d\d-\d\dT\d\d-\d\dZ$/;

/** Nothing when no report has arrived yet. */
export async function discoverLatestManifest(
  client: S3Client,
  { sourceBucket, inventoryId, destination }: InventoryPlace,
): Promise<ManifestPointer | undefined> {
  const folder = [destination.prefix, sourceBucket, inventoryId].filter(Boolean).join('/');
  const base = `${folder.replace(/^\/+/, '').replace(/\/$/, '')}/`;
  let latest = '';
  for (let ContinuationToken: string | undefined; ; ) {
    const input = { Bucket: destination.bucket, Prefix: base, Delimiter: '/', ContinuationToken };
    const page = await listPage(client, input);
    for (const { Prefix = '' } of page.CommonPrefixes ?? []) {
      const name = Prefix.slice(base.length, -1);
      if (deliveryFolder.test(name) && name > latest) latest = name;
    }
    if (!page.NextContinuationToken) break;
    ContinuationToken = page.NextContinuationToken;
  }
  return latest ? { manifestKey: `${base}${latest}/manifest.json`, timestamp: latest } : undefined;
}
