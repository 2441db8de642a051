import { quoteLiteral, type SnippetLanguage } from '../../../text/quoteLiteral.ts';
import { bucketArn, defaultRegion, type SnippetParams } from '../snippetParams.ts';

/** What a program is about, each as a literal of its language. */
type Literals = Record<
  'bucket' | 'key' | 'prefix' | 'region' | 'sourceBucket' | 'sourceKey' | 'destBucket' | 'destKey',
  string
> & {
  downloadPath: string;
  uploadPath: string;
  /** A statement of a bucket policy as JSON. It refuses outdated encryption, and gives nobody a right. */
  statement: string;
};

/** How many objects one request deletes at most. */
export const SNIPPET_DELETE_BATCH = 1000;
/** By its `Sid`, the statement is found again. */
export const sampleSid = 'DenyOutdatedTls';

/** How programs of one language are written. */
interface Toolchain {
  language: SnippetLanguage;
  label: string;
  /** What several operations share, each with a line break at its end. */
  functions: Record<'download' | 'upload' | 'deleteObjects' | 'emptyBucket' | 'addStatement', string>;
  /** What each operation does, without indentation. */
  bodies: (literals: Literals) => Record<string, string>;
  /** Ends the program with a message. */
  fail: (message: string) => string;
  skeleton: (parts: { region: string; functions: string; body: string }) => string;
}

const neededFunctions: Record<string, (keyof Toolchain['functions'])[]> = {
  getObject: ['download'],
  putObject: ['upload'],
  deleteObject: ['deleteObjects'],
  deleteBucket: ['deleteObjects', 'emptyBucket'],
  putBucketPolicy: ['addStatement'],
};

/** Answers what writes a whole program for an operation. One that it does not know becomes a program that says so. */
export function toolchainBuilder({ language, label, functions, bodies, fail, skeleton }: Toolchain) {
  return (operation: string, params: SnippetParams): string => {
    const literals = normalizeSnippetParams(params, language);
    const message = `${operation} is not available in this generated ${label} sample`;
    const known = bodies(literals);
    return skeleton({
      region: literals.region,
      functions: (neededFunctions[operation] ?? []).map((name) => functions[name]).join('\n'),
      body: Object.hasOwn(known, operation) ? known[operation]! : fail(quoteLiteral(message, language)),
    });
  };
}

function normalizeSnippetParams(params: SnippetParams, language: SnippetLanguage): Literals {
  const bucketName = params.bucketName ?? 'example-bucket';
  const arn = bucketArn({ ...params, bucketName });
  const statement = {
    Sid: sampleSid,
    Effect: 'Deny',
    Principal: '*',
    Action: 's3:*',
    Resource: [arn, `${arn}/*`],
    Condition: { NumericLessThan: { 's3:TlsVersion': '1.2' } },
  };
  const texts = {
    bucket: bucketName,
    key: params.objectKey ?? params.key ?? 'example-object-key',
    prefix: params.prefix ?? '',
    region: params.region ?? defaultRegion,
    sourceBucket: params.sourceBucket ?? params.bucketName ?? 'source-bucket',
    sourceKey: params.sourceKey ?? params.objectKey ?? 'source-object-key',
    destBucket: params.destBucket ?? 'destination-bucket',
    destKey: params.destKey ?? 'destination-object-key',
    downloadPath: './downloaded-file',
    uploadPath: './file-to-upload',
    statement: JSON.stringify(statement),
  };
  const literals = Object.entries(texts).map(([name, text]) => [name, quoteLiteral(text, language)]);
  return Object.fromEntries(literals);
}

/** The text with so much before each line that is not empty. */
export function indented(text: string, indentation: string): string {
  return text.replace(/^(?=.)/gm, indentation);
}
