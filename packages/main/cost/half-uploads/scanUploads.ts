/*
 * Lists a bucket's unfinished uploads, asks which of them the program itself needs, and then sizes
 * the others in parallel lanes if sizes are wanted. A failed listing ends the scan, while a failed
 * ownership lookup or sizing is told in ownedUnknown or unsizedReason beside the results. The
 * lanes fill one shared array, and the totals are summed only once all lanes are done. An unknown
 * size stays undefined in its upload and adds nothing to the totals.
 */
import type { MultipartUpload, S3Client } from '@aws-sdk/client-s3';
import type { ParkedUpload, ParkedUploads } from '@corvane/bridge/cost/multipartWaste.ts';
import { collectPages } from '../../async/collectPages.ts';
import { inLanes } from '../../async/inLanes.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { findSource, type OwnedUploads } from '../../s3/half-uploads/ownedUploads.ts';
import { listUploadPage } from '../../s3/listing/listByMarkers.ts';
import { getPricePerGB } from '../storagePrices.ts';
import { storageTypeOf } from '../storageTypeOf.ts';
import { listParkedParts } from './parkedParts.ts';

/** Of 1,000 uploads each. */
const mostPages = 20;
const lanes = 8;
const day = 86_400_000;
const gigabyte = 1e9;

interface UploadScan {
  /** From `holdClient`. */
  client: () => S3Client;
  bucketName: string;
  prefix?: string | undefined;
  region: string;
  readsSizes: boolean;
  /** Fails when it is not known what the program needs. */
  findOwned: () => Promise<OwnedUploads>;
}

type ParkedSize = Pick<ParkedUpload, 'bytesParked' | 'partsCount' | 'partsTruncated'>;

/**
 * Stands for uploads whose size was left unread on purpose. Its bytesParked is 0 and not
 * undefined, so these do not count in unsizedCount.
 */
const nothingRead: ParkedSize = { bytesParked: 0, partsCount: 0, partsTruncated: false };

/** Finds the uploads to a bucket that were begun and never finished, and what their parts cost in a month. */
export async function scanUploads(scan: UploadScan): Promise<ParkedUploads> {
  const { client, bucketName, region, readsSizes } = scan;
  const { items: found, truncated } = await listUploads(scan);
  let ownedUnknown: string | undefined;
  // Only now, so that it also names what the program has begun during the listing.
  const owned = await scan.findOwned().catch((error): OwnedUploads => {
    // The fallback text keeps the field filled even when the error has no message, so the failure
    // still shows.
    ownedUnknown = messageOf(error) || 'Unknown error';
    return new Map();
  });

  // Without prices the costs stay undefined instead of 0, which would read as free.
  const hasPrices = !client().config.isCustomEndpoint;
  const now = Date.now();
  let unsizedReason: string | undefined;
  const uploads: ParkedUpload[] = [];
  await inLanes(lanes, found.entries(), async ([index, upload]) => {
    const address = { key: upload.Key!, uploadId: upload.UploadId! };
    let size: Promise<ParkedSize> | undefined;
    const readSize = () => {
      // The promise is kept, so findSource and the code below share one listing of the parts
      // however often they ask.
      size ??= sizeUp(client, { bucketName, ...address }).catch((error) => {
        // Fails as well once somebody else has signed in: then the whole scan is over.
        client();
        unsizedReason ??= messageOf(error) || 'Unknown error';
        // Leaving out bytesParked marks the size as unknown: the upload counts in unsizedCount and
        // gets no cost.
        return { partsTruncated: false };
      });
      return size;
    };
    // The parts are read only if findSource asks for them, which can happen even when readsSizes
    // is false.
    const ownedSource = await findSource(owned, address, async () => !!(await readSize()).partsCount);
    const parked = ownedSource || !readsSizes ? nothingRead : await readSize();
    // Written by index, so the order of the listing holds whichever lane ends first, and the
    // stable sort below keeps it for uploads of the same time.
    uploads[index] = {
      ...address,
      ...describe(upload, now),
      ...parked,
      monthlyCostUSD: hasPrices ? monthlyCost(parked, upload, region) : undefined,
      ownedByThisApp: !!ownedSource,
      ownedSource,
    };
  });

  const sum = (field: 'bytesParked' | 'monthlyCostUSD') =>
    uploads.reduce((total, upload) => total + (upload[field] ?? 0), 0);
  return {
    bucketName,
    region,
    uploads: uploads.sort((one, other) => timeOf(other) - timeOf(one)),
    totalBytesParked: sum('bytesParked'),
    totalMonthlyCostUSD: hasPrices ? sum('monthlyCostUSD') : undefined,
    totalUploads: uploads.length,
    ownedCount: uploads.filter(({ ownedByThisApp }) => ownedByThisApp).length,
    unsizedCount: uploads.filter(({ bytesParked }) => bytesParked === undefined).length,
    unsizedReason,
    ownedUnknown,
    truncated,
    partsScanned: readsSizes,
    scannedAt: new Date().toISOString(),
  };
}

function listUploads({ client, bucketName, prefix }: UploadScan) {
  return collectPages<MultipartUpload>({
    most: mostPages,
    repeated: 'The listing does not end: the server sends the same page again and again.',
    // S3 needs two markers to go on, but collectPages carries one token, so both travel as JSON
    // text and are unpacked into the next request.
    list: async (markers) => {
      const page = await listUploadPage(client(), {
        Bucket: bucketName,
        Prefix: prefix || undefined,
        MaxUploads: 1000,
        ...(markers && JSON.parse(markers)),
      });
      const { NextKeyMarker: KeyMarker, NextUploadIdMarker: UploadIdMarker } = page;
      // Without any marker the next request would fetch the first page again, so the listing ends
      // there even if S3 says that there is more.
      const goesOn = page.IsTruncated && (KeyMarker || UploadIdMarker);
      return {
        items: page.Uploads?.filter(({ Key, UploadId }) => Key && UploadId),
        NextToken: goesOn ? JSON.stringify({ KeyMarker, UploadIdMarker }) : undefined,
      };
    },
  });
}

async function sizeUp(...upload: Parameters<typeof listParkedParts>): Promise<ParkedSize> {
  const { parts, truncated } = await listParkedParts(...upload);
  return {
    bytesParked: parts.reduce((sum, { Size = 0 }) => sum + Size, 0),
    partsCount: parts.length,
    partsTruncated: truncated,
  };
}

/**
 * Age is in whole days, rounded down: an upload begun 36 hours ago is 1 day old. Without a start
 * time both the date and the age are left out.
 */
function describe({ StorageClass = 'STANDARD', Initiated, Initiator, Owner }: MultipartUpload, now: number) {
  return {
    ...(Initiated && {
      initiatedISO: Initiated.toISOString(),
      ageDays: Math.floor((now - Initiated.getTime()) / day),
    }),
    storageClass: StorageClass,
    initiator: Initiator?.DisplayName || Initiator?.ID,
    owner: Owner?.DisplayName || Owner?.ID,
  };
}

/**
 * Prices go by decimal gigabytes: 5,000,000,000 bytes at 0.02 per GB come to 0.10 a month. An
 * unknown size gives an unknown cost, not 0.
 */
function monthlyCost({ bytesParked }: ParkedSize, { StorageClass }: MultipartUpload, region: string) {
  return bytesParked === undefined
    ? undefined
    : (bytesParked / gigabyte) * getPricePerGB(region, storageTypeOf(StorageClass));
}

/** Without a time, an upload goes to the end. */
const timeOf = ({ initiatedISO }: ParkedUpload) => (initiatedISO ? Date.parse(initiatedISO) : 0);
