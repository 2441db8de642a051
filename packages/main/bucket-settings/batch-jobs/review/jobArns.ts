import { isText } from '../../../requests/inputs.ts';

const shapes = {
  role: /^arn:[^:]+:iam::\d{12}:role\/[\w+=,.@/-]+$/,
  object: /^arn:[^:]+:s3:::([^/]+)\/(.+)$/s,
  bucket: /^arn:[^:]+:s3:::([^/]+)$/,
  function: /^arn:[^:]+:lambda:[^:]+:\d{12}:function:[\w-]+(:[\w-]+)?$/,
};

/** Whether a value from the window is the ARN of such a thing. */
export function isArnOf(kind: keyof typeof shapes, value: unknown): value is string {
  return isText(value) && shapes[kind].test(value);
}

/** What the ARN of an object names, or nothing when it is none. Its key is not encoded. */
export function parseObjectArn(arn: string): { bucket: string; key: string } | undefined {
  const [, bucket, key] = shapes.object.exec(arn) ?? [];
  return bucket && key ? { bucket, key } : undefined;
}

/** The bucket that an ARN names, or nothing when it is no bucket's. */
export function bucketInArn(arn: string): string | undefined {
  return shapes.bucket.exec(arn)?.[1];
}
