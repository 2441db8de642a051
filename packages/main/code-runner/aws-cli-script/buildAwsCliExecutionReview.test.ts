/*
 * Checks the review from script text to finished summary: each script goes through the real parser
 * first, so a change in parsing can fail these tests too. Two tests compare the whole review, one
 * for a script that changes things and one for a read; the tables then look at resources and
 * permissions alone.
 */
import { expect, test } from 'vitest';
import { buildAwsCliExecutionReview } from './buildAwsCliExecutionReview.ts';
import { parseAwsCliScript } from './parseAwsCliScript.ts';

const review = (script: string) => buildAwsCliExecutionReview(parseAwsCliScript(script, 'linux'));

test('a script is summed up, each resource and action once', () => {
  expect(
    review(`aws s3api get-object --bucket b --key k file
      aws s3 cp s3://b/k "s3://c/my file"
      aws lambda invoke --function-name=f result.txt
      aws cloudwatch put-insight-rule --name n --id i`),
  ).toEqual({
    resources: [
      's3://b/k',
      's3://c/my file',
      'Lambda function: f',
      'cloudwatch resource: n',
      'cloudwatch resource: i',
    ],
    permissions: ['s3:GetObject', 's3:PutObject', 'lambda:Invoke', 'cloudwatch:PutInsightRule'],
    requestAndCostSummary:
      'At least 4 CLI process invocation(s); high-level S3 commands can fan out into many LIST/GET/PUT/DELETE requests, bytes transferred, storage, and service charges.',
    blastRadius:
      '3 of 4 command(s) can create, modify, or delete resources allowed by the reviewed principal.',
  });
});

test('a script that names nothing and changes nothing says so', () => {
  expect(review('aws s3 ls')).toEqual({
    resources: ['No resource was explicit; the operation may be account- or service-wide.'],
    permissions: ['s3:ListAllMyBuckets'],
    requestAndCostSummary:
      'At least 1 AWS API request(s). AWS request, storage, transfer, Lambda, or monitoring charges may apply according to the exact arguments and account pricing.',
    blastRadius:
      'The parsed commands are read-only, but reads can still incur request, data-transfer, or service charges.',
  });
});

test.each([
  ['of an option given twice, the last', '--bucket a --bucket=b --key=c --key d', ['s3://b/d']],
  [
    'values that come from a file, as such',
    '--bucket file://name --key k --tagging "TagSet=[{Key@=fileb://tag"',
    ['Contents of a local file: file://name', 'Contents of a local file: fileb://tag'],
  ],
  ['line breaks and hidden marks, as signs', '--bucket "b\n- c\u202e"', ['s3://b␊- c\ufffd']],
])('the resources are %s', (_, options, resources) => {
  expect(review(`aws s3api delete-object ${options}`).resources).toEqual(resources);
});

// With "-" as the source, only the second path is on S3, so reading is not listed. In the `mv`
// with `--acl private`, "private" could be a path, yet both S3 paths still count as source and
// target.
test.each([
  ['s3 ls --region eu-west-1', ['s3:ListBucket']],
  ['s3 mb s3://b', ['s3:CreateBucket']],
  ['s3 rb s3://b', ['s3:DeleteBucket']],
  ['s3 rb s3://b --force', ['s3:DeleteBucket', 's3:DeleteObject']],
  ['s3 cp - s3://b/k', ['s3:PutObject']],
  ['s3 cp --recursive dir s3://b/k', ['s3:PutObject']],
  ['s3 mv s3://b/k file', ['s3:GetObject', 's3:DeleteObject']],
  ['s3 mv --acl private s3://a/k s3://b/k', ['s3:GetObject', 's3:PutObject', 's3:DeleteObject']],
  ['s3 sync s3://b/p ./dir --delete', ['s3:GetObject', 's3:ListBucket', 's3:DeleteObject']],
  ['s3 website s3://b', ['s3:Website']],
  ['s3api list-objects-v2 --bucket b', ['s3:ListBucket']],
  ['s3api Put-Bucket-ACL --bucket b', ['s3:PutBucketAcl']],
  ['sts get-caller-identity', ['sts:GetCallerIdentity']],
])('aws %s probably needs %j', (command, permissions) => {
  expect(review(`aws ${command}`).permissions).toEqual(permissions);
});
