/*
 * Runs the generated stacks in both languages and compares what they build, once for each odd text
 * put into the configuration. The Python stacks are all run together while the module loads, the
 * TypeScript ones one by one within their tests. Equality between the languages comes first, then
 * equality with a written-out expectation, so that a mistake shared by both is noticed too.
 */
import { expect, it } from 'vitest';
import { pythonWithBoto3 } from '../../../../../test/support/pythonWithBoto3.ts';
import { configWith, oddTexts } from '../testConfig.ts';
import { generateCdkPython, generateCdkTypeScript } from './generateCdk.ts';
import { runPythonStacks, runTypeScriptStack } from './testStacks.ts';

const stacks = oddTexts.map((text) => generateCdkPython(configWith(text)));
/**
 * Results come back in the order of the stacks, which is that of oddTexts; the tests find theirs
 * by that index.
 */
const inPython = runPythonStacks(pythonWithBoto3(), stacks);

it.each(oddTexts)('makes in both languages the same bucket, in which each text is %j', (text) => {
  const config = configWith(text);
  const made = runTypeScriptStack(generateCdkTypeScript(config));
  expect(inPython[oddTexts.indexOf(text)]).toEqual(made);
  // The texts must come back unchanged, however they were escaped. Overrides are empty because
  // versioning is enabled and the policy needs no correction. The bucket's own ARN has become a
  // reference, while that of "10.films-b-logs", which merely begins with the same name, stays a
  // text.
  expect(made).toEqual({
    options: {
      bucketName: '10.films-b',
      removalPolicy: 'RemovalPolicy.RETAIN',
      versioned: true,
      encryption: 'BucketEncryption.KMS',
      encryptionKey: `arn:PARTITION:kms:eu-west-1:ACCOUNT:key/${text}`,
      bucketKeyEnabled: true,
      websiteIndexDocument: text,
      websiteErrorDocument: text,
      blockPublicAccess: config.publicAccessBlock,
      cors: [
        { id: text, allowedMethods: ['HttpMethods.GET'], allowedOrigins: [text], exposedHeaders: [text] },
      ],
      lifecycleRules: [
        {
          id: text,
          enabled: true,
          prefix: text,
          tagFilters: { [text]: text },
          objectSizeGreaterThan: 1024,
          noncurrentVersionExpiration: { days: 365 },
          noncurrentVersionsToRetain: 5,
          transitions: [{ transitionAfter: { days: 30 }, storageClass: { StorageClass: 'STANDARD_IA' } }],
        },
        { enabled: false, prefix: 'old/', expirationDate: '2030-01-01T00:00:00.000Z' },
      ],
      transitionDefaultMinimumObjectSize: 'TransitionDefaultMinimumObjectSize.VARIES_BY_STORAGE_CLASS',
      eventBridgeEnabled: true,
    },
    overrides: {},
    statements: [
      {
        Sid: text,
        Effect: 'Deny',
        Principal: '*',
        NotAction: ['s3:GetObject'],
        Resource: ['BUCKET', `BUCKET/${text}`, 'arn:aws:s3:::10.films-b-logs/*'],
        Condition: { StringLike: { 'aws:Referer': [text] } },
      },
    ],
    notifications: [
      ['EventType.OBJECT_CREATED_PUT', { LambdaDestination: text }, { prefix: text }],
      ['EventType.OBJECT_CREATED_COPY', { LambdaDestination: text }, { prefix: text }],
      ['EventType.OBJECT_REMOVED', { SqsDestination: text }],
    ],
  });
});
