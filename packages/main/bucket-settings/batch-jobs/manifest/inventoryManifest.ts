import { isText } from '../../../requests/inputs.ts';
import { isRecord } from '../../../requests/isRecord.ts';
import { SAMPLE_KEYS } from './csvManifest.ts';

/** Reads the manifest.json of an S3 Inventory report: how much it lists where, but not how many objects. */
export function readInventoryManifest(text: string) {
  const { files, fileFormat, sourceBucket } = parse(text);
  if (fileFormat && fileFormat !== 'CSV')
    throw new Error(`Batch Operations needs a CSV inventory report; this one is ${fileFormat}.`);
  const listed = (Array.isArray(files) ? files : []).map((file) => (isRecord(file) ? file : {}));
  return {
    sampleKeys: listed.slice(0, SAMPLE_KEYS).map(({ key }) => String(key ?? '')),
    inventoryFiles: listed.length,
    inventoryFilesBytes: listed.reduce((sum, { size }) => sum + (Number(size) || 0), 0),
    sourceBucket: isText(sourceBucket) ? sourceBucket : '',
  };
}

function parse(text: string): Record<string, unknown> {
  try {
    const manifest: unknown = JSON.parse(text);
    if (isRecord(manifest)) return manifest;
  } catch {
    // It is something else.
  }
  throw new Error('The S3 Inventory manifest is not valid manifest.json.');
}
