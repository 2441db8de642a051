/*
 * Lists the parts stored for one unfinished upload, page after page, and passes on whether the
 * list was cut short. Five pages of at most 1,000 parts give up to 5,000, so a sum over a
 * truncated list is only a lower bound.
 */
import { ListPartsCommand, type Part, type S3Client } from '@aws-sdk/client-s3';
import { collectPages } from '../../async/collectPages.ts';
import { type NamedUpload, uploadAddress } from '../../s3/half-uploads/uploadAddress.ts';

/** Of 1,000 parts each; an upload can have 10,000. */
const mostPages = 5;

/** Reads what an unfinished upload has left so far. */
export async function listParkedParts(
  client: () => S3Client,
  upload: NamedUpload,
): Promise<{ parts: Part[]; truncated: boolean }> {
  const address = uploadAddress(upload);
  const { items, truncated } = await collectPages({
    most: mostPages,
    repeated: 'The list of parts does not end: the server sends the same page again and again.',
    list: async (PartNumberMarker) => {
      const page = await client().send(
        new ListPartsCommand({ ...address, MaxParts: 1000, PartNumberMarker }),
      );
      // The marker is handed on only while S3 reports more, so a marker on the last page does not
      // start another request.
      return { items: page.Parts, NextToken: page.IsTruncated ? page.NextPartNumberMarker : undefined };
    },
  });
  return { parts: items, truncated };
}
