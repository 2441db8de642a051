/*
 * Lets the window list unfinished multipart uploads and their parts, and abort them. Each handler
 * holds a client when its request comes, asks S3 through the shared upload helpers or the SDK, and
 * brings the answer into the names of the bridge, with dates as ISO texts. Lists come one page at
 * a time: the markers in an answer are what the window sends back for the next page.
 */
import { ListPartsCommand, type Owner } from '@aws-sdk/client-s3';
import { multipartUploadRequests } from '@corvane/bridge/bucket-settings/multipartUploads.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { abortUpload } from '../../s3/half-uploads/abortUpload.ts';
import { findOwnedUploads } from '../../s3/half-uploads/ownedUploads.ts';
import { uploadAddress } from '../../s3/half-uploads/uploadAddress.ts';
import { listUploadPage } from '../../s3/listing/listByMarkers.ts';
import type { BucketSettingsServices } from '../services.ts';

/** Answers the window's requests for uploads in parts that were begun and never finished. */
export function registerMultipartUploads(requests: RequestRegistry, services: BucketSettingsServices): void {
  // Holds anew for each call, so no client is kept from one request to the next.
  const client = () => holdClient(services)();

  const handlers = logged<typeof multipartUploadRequests>({
    listMultipartUploads: ({ bucketName, prefix, keyMarker, uploadIdMarker, maxUploads }) =>
      answerCoded('Failed to list multipart uploads', async () => {
        // Empty markers and an empty prefix become undefined and are left out of the request. A
        // maxUploads of 0 counts as not given and becomes 100.
        const page = await listUploadPage(client(), {
          Bucket: bucketName,
          Prefix: prefix || undefined,
          KeyMarker: keyMarker || undefined,
          UploadIdMarker: uploadIdMarker || undefined,
          MaxUploads: maxUploads || 100,
        });
        const uploads = (page.Uploads ?? []).map((upload) => ({
          key: upload.Key,
          uploadId: upload.UploadId,
          initiator: nameOf(upload.Initiator),
          owner: nameOf(upload.Owner),
          storageClass: upload.StorageClass,
          initiated: upload.Initiated?.toISOString(),
        }));
        // The key marker and the upload ID marker belong together, as one key may have several
        // unfinished uploads and a page can end between them.
        const { NextKeyMarker, NextUploadIdMarker, IsTruncated } = page;
        return {
          uploads,
          nextKeyMarker: NextKeyMarker,
          nextUploadIdMarker: NextUploadIdMarker,
          isTruncated: IsTruncated,
        };
      }),

    listUploadParts: ({ partNumberMarker, maxParts, ...upload }) =>
      answerCoded('Failed to list parts', async () => {
        // uploadAddress runs before anything is sent, so an upload without its key or ID is
        // refused here and not by AWS.
        const page = await client().send(
          new ListPartsCommand({
            ...uploadAddress(upload),
            PartNumberMarker: partNumberMarker || undefined,
            MaxParts: maxParts || 100,
          }),
        );
        const parts = (page.Parts ?? []).map((part) => ({
          partNumber: part.PartNumber,
          size: part.Size,
          eTag: part.ETag,
          lastModified: part.LastModified?.toISOString(),
        }));
        return { parts, nextPartNumberMarker: page.NextPartNumberMarker, isTruncated: page.IsTruncated };
      }),

    abortMultipartUpload: (upload) =>
      answerCoded('Failed to abort multipart upload', async () => {
        // Held before the wait for findOwnedUploads, so the abort works with what was held when
        // the request came and not with what is there after the wait.
        const held = holdClient(services);
        await abortUpload(held, upload, await findOwnedUploads(services.work, upload.bucketName));
        return {};
      }),
  });
  registerHandlers(requests, multipartUploadRequests)(handlers);
}

/**
 * Uses || and not ??, so that an empty display name gives way to the ID as a missing one does.
 * Without an owner the result is undefined.
 */
const nameOf = (owner: Owner | undefined) => owner?.DisplayName || owner?.ID;
