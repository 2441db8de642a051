import type {
  CompleteMultipartUploadCommandOutput,
  DeleteObjectsCommandInput,
  DeleteObjectsCommandOutput,
  S3Client,
} from '@aws-sdk/client-s3';

/** An object that was written or deleted. Its version has no id where the bucket keeps none, or the server names none. */
export interface ObjectWrite {
  bucketName: string;
  key: string;
  versionId: string | undefined;
  /** The write has hidden the object, or deleted it where the bucket keeps no versions. */
  isDeletion: boolean;
}

export interface WriteListener {
  /** Whether the writes that are being made matter to anybody. */
  isListening(): boolean;
  onWritten(client: S3Client, writes: ObjectWrite[]): void;
}

const writing = /^((Put|Copy|Delete)Objects?|CompleteMultipartUpload)Command$/;

/** Tells of the objects that a client has written and deleted, but not of single versions that it has removed for good. */
export function watchWrites(client: S3Client, listener: WriteListener): void {
  client.middlewareStack.add(
    (next, { commandName = '' }) =>
      async (args) => {
        if (!writing.test(commandName) || !listener.isListening()) return await next(args);
        const input = args.input as WriteInput;
        // S3 names the versions that hide objects only to those who ask for all.
        const told = input.Delete ? { ...input, Delete: { ...input.Delete, Quiet: false } } : input;
        const answer = await next({ ...args, input: told as typeof args.input });
        listener.onWritten(
          client,
          writesOf(input, answer.output as WriteOutput, commandName.startsWith('Delete')),
        );
        return answer;
      },
    { name: 'corvaneWatchWrites', step: 'initialize' },
  );
}

interface WriteInput {
  Bucket?: string;
  Key?: string;
  VersionId?: string;
  Delete?: DeleteObjectsCommandInput['Delete'];
}

type WriteOutput = Pick<CompleteMultipartUploadCommandOutput, 'VersionId'> &
  Pick<DeleteObjectsCommandOutput, 'Deleted'>;

function writesOf(input: WriteInput, output: WriteOutput, isDeletion: boolean): ObjectWrite[] {
  const bucketName = input.Bucket ?? '';
  if (input.Delete)
    return (output.Deleted ?? []).flatMap(({ Key: key = '', VersionId, DeleteMarkerVersionId: versionId }) =>
      VersionId ? [] : { bucketName, key, versionId, isDeletion },
    );
  if (isDeletion && input.VersionId) return [];
  return [{ bucketName, key: input.Key ?? '', versionId: output.VersionId, isDeletion }];
}
