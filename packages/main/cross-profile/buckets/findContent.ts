import { isNotImplemented } from '../../errors/awsErrors.ts';
import { listUploadPage, listVersionPage } from '../../s3/listing/listByMarkers.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import type { Side } from '../transferRun.ts';

/** What a bucket holds: "objects" also stands for earlier versions and deletions. Nothing when it is empty. */
export async function findContent({
  client,
  location,
}: Side): Promise<'objects' | 'unfinished uploads' | undefined> {
  const Bucket = location.bucket;
  /** A server that does not know the question keeps nothing of the kind. */
  const ifKnown = async <Page>(listing: Promise<Page>) => {
    try {
      return await listing;
    } catch (error) {
      if (client.config.isCustomEndpoint && isNotImplemented(error)) return undefined;
      throw error;
    }
  };
  const objects = await listPage(client, { Bucket, MaxKeys: 1 });
  // An empty page can have others behind it.
  if (objects.Contents?.length || objects.IsTruncated) return 'objects';
  const versions = await ifKnown(listVersionPage(client, { Bucket, MaxKeys: 1 }));
  if (versions?.Versions?.length || versions?.DeleteMarkers?.length || versions?.IsTruncated)
    return 'objects';
  const uploads = await ifKnown(listUploadPage(client, { Bucket, MaxUploads: 1 }));
  return uploads?.Uploads?.length || uploads?.IsTruncated ? 'unfinished uploads' : undefined;
}
