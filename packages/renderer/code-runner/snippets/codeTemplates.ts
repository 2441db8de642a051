import { quoteLiteral, type SnippetLanguage } from '../../text/quoteLiteral.ts';
import { snippetOperations, snippetScopeOperations } from './snippetOperations.ts';
import { bucketArn, defaultRegion, type SnippetParams } from './snippetParams.ts';

/** Writes one operation in one of the script languages. */
interface CodeTemplate {
  language: SnippetLanguage;
  operation: string;
  template: (params: SnippetParams) => string;
}

/** The programs as they stand in their files. In place of `'<name>'` belongs what they are about. */
const programs: Record<string, string> = import.meta.glob('./programs/*', {
  eager: true,
  query: '?raw',
  import: 'default',
});

const TS_SDK_IMPORTS = `import {
  S3Client, ListObjectsV2Command, GetObjectCommand, PutObjectCommand, DeleteObjectCommand,
  CopyObjectCommand, CreateBucketCommand, DeleteBucketCommand, GetBucketLocationCommand,
  GetBucketVersioningCommand, GetBucketPolicyCommand, PutBucketPolicyCommand, DeleteBucketPolicyCommand,
} from '@aws-sdk/client-s3';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
`;
const PY_SDK_IMPORTS = `import boto3
from botocore.exceptions import ClientError
`;

/** What is not offered, JavaScript does without. */
const inJavaScript = Object.values(snippetScopeOperations).flat();

/** All programs in the script languages. */
export const codeTemplates: readonly CodeTemplate[] = snippetOperations().flatMap(({ value: operation }) => {
  const typeScript = programs[`./programs/${operation}.mts`]!;
  const python = PY_SDK_IMPORTS + apart(programs[`./programs/${operation}.py`]!);
  // A program that imports the client itself needs nothing else.
  const isComplete = /^import {.* S3Client\b/m.test(typeScript);
  const script = isComplete ? typeScript : TS_SDK_IMPORTS + apart(typeScript);
  const template = (language: SnippetLanguage, program: string): CodeTemplate => ({
    language,
    operation,
    template: (params) => fill(program, language, params),
  });
  return [
    template('typescript', script),
    ...(inJavaScript.includes(operation) ? [template('javascript', withoutTypes(script))] : []),
    template('python', python),
  ];
});

/** Behind an empty line, unless it begins with imports of its own. */
function apart(program: string): string {
  return /^(import|from) /.test(program) ? program : `\n${program}`;
}

/** Takes out of a program what only TypeScript has, as far as these programs use it. */
function withoutTypes(program: string): string {
  return program
    .replace(/^import type .*\n/gm, '')
    .replace(/\??: string(\[\])?(?=[,)])/g, '')
    .replace(/ as (Readable|BucketLocationConstraint)\b/g, '');
}

function fill(program: string, language: SnippetLanguage, params: SnippetParams): string {
  const arn = bucketArn(params);
  const values: Record<string, string> = {
    bucketName: params.bucketName ?? 'example-bucket',
    objectKey: params.objectKey ?? 'example-object-key',
    prefix: params.prefix ?? '',
    region: params.region ?? defaultRegion,
    key: params.key ?? 'data.csv',
    sourceBucket: params.sourceBucket || 'source-bucket',
    sourceKey: params.sourceKey || 'source-key',
    destBucket: params.destBucket || 'dest-bucket',
    destKey: params.destKey || 'dest-key',
    bucketArn: arn,
    objectsArn: `${arn}/*`,
  };
  return (
    program
      // A listing of the whole bucket needs no prefix.
      .replace(", '<prefix>'", values.prefix ? '$&' : '')
      // All at once, as a name may look like one of these.
      .replace(/'<(\w+)>'/g, (_, name: string) => quoteLiteral(values[name]!, language))
  );
}
