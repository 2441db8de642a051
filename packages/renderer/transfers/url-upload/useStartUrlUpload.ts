import { shownAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import { OBJECT_KEPT, type StartUrlUploadRequest } from '@corvane/bridge/transfers/uploads.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useChange } from '../../requests/index.ts';
import { startErrorOf, UploadStartError } from '../uploads/uploadStartError.ts';
import type { HeaderMap } from './parseHeaderLines.ts';
import { urlSourceSchema } from './urlUploadFormSchema.ts';

interface UrlUploadRequest {
  bucketName: string;
  /** The folder that the file goes into; empty for the bucket's root. */
  s3BasePrefix: string;
  url: string;
  fileName: string;
  headers: HeaderMap;
}

/**
 * Has a file of the web uploaded after the review of costs and permissions. Answers once that has begun, or nothing
 * when there is an object of this name which the user wants to keep.
 */
export function useStartUrlUpload() {
  const start = useChange({
    request: async (request: StartUrlUploadRequest) => {
      const reply = await api.startUrlUpload(request);
      return !reply.success && reply.code === OBJECT_KEPT ? undefined : reply;
    },
    reason: 'Failed to start URL upload.',
    name: 'URL upload',
    review: ({ bucketName, s3Key, url }) => ({
      operation: 's3-upload',
      resource: `s3://${bucketName}/${s3Key}`,
      usage: { objectCount: 1 },
      details: [
        `Source: ${shownAddress(url)}`,
        "The remote server's final Content-Length is not known before the main process follows redirects, so storage is usage-dependent.",
        'The source server can also impose its own transfer charges outside AWS.',
      ],
    }),
  });

  return async ({ bucketName, s3BasePrefix, headers, ...given }: UrlUploadRequest) => {
    const source = urlSourceSchema.safeParse(given);
    if (!source.success) throw new UploadStartError('ValidationError', source.error.issues[0]!.message);
    const { url, fileName } = source.data;
    const hasHeaders = Object.keys(headers).length > 0;
    try {
      return await start({
        bucketName,
        s3Key: s3BasePrefix + fileName,
        url,
        ...(hasHeaders && { headers }),
      });
    } catch (error) {
      throw startErrorOf(error, messageOf(error, 'Failed to talk to the main process.'));
    }
  };
}
