/*
 * Supplies the fixed lists of completions for handlers, one for Node.js and one for Python, from
 * which the code editor takes the one that fits the runtime. Both cover the same ground: the
 * fields of an S3 record, the bucket's environment variable, the time left and the common S3
 * calls. The hints on the object key matter because S3 sends it encoded, with "+" for a space:
 * "my+cat.jpg" is the object "my cat.jpg".
 */
import type { Completion } from '@codemirror/autocomplete';

/**
 * Makes one completion of each word, all with the same type and detail. It splits at single
 * spaces, so a label that contains one has to be written out as an object.
 */
const all = (labels: string, rest: Omit<Completion, 'label'>): Completion[] =>
  labels.split(' ').map((label) => ({ label, ...rest }));

/** What handlers in TypeScript often need. */
export const nodeHandlerCompletions: readonly Completion[] = [
  { label: 'event.Records', type: 'property', info: 'S3 notification records' },
  { label: 'record.s3.bucket.name', type: 'property' },
  {
    label: 'record.s3.object.key',
    type: 'property',
    info: "URL-encoded; decode with decodeURIComponent(key.replace(/\\+/g, ' '))",
  },
  { label: 'record.s3.object.size', type: 'property' },
  { label: 'record.eventName', type: 'property' },
  { label: 'process.env.BUCKET_NAME', type: 'variable' },
  { label: 'context.getRemainingTimeInMillis()', type: 'function' },
  ...all(
    'S3Client GetObjectCommand PutObjectCommand HeadObjectCommand CopyObjectCommand DeleteObjectCommand ListObjectsV2Command GetObjectTaggingCommand PutObjectTaggingCommand',
    { type: 'class', detail: '@aws-sdk/client-s3' },
  ),
  ...all('transformToString transformToByteArray', { type: 'method', detail: 'Body' }),
];

/** What handlers in Python often need. */
export const pythonHandlerCompletions: readonly Completion[] = [
  { label: 'event["Records"]', type: 'property', info: 'S3 notification records' },
  { label: 'record["s3"]["bucket"]["name"]', type: 'property' },
  {
    label: 'record["s3"]["object"]["key"]',
    type: 'property',
    info: 'URL-encoded; decode with urllib.parse.unquote_plus',
  },
  { label: 'urllib.parse.unquote_plus', type: 'function' },
  { label: 'boto3.client("s3")', type: 'function' },
  { label: 'os.environ["BUCKET_NAME"]', type: 'variable' },
  { label: 'context.get_remaining_time_in_millis()', type: 'function' },
  ...all(
    'get_object put_object head_object copy_object delete_object list_objects_v2 upload_file download_file get_object_tagging put_object_tagging',
    { type: 'method', detail: 's3 client' },
  ),
];
