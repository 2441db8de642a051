/*
 * Compares the AWS CLI commands that the templates write with the exact text expected. Most tests
 * go through `write`, which finds a template by its operation and fills in the given fields; the
 * last one looks at the list of templates itself. Beyond the plain commands they cover quoting for
 * the shell, default values, limits, and input for which a template throws instead of writing a
 * command. Spaces, quotes and the order of options all count, so a harmless-looking change to a
 * template shows up here.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { CliParameters } from './cliCommandTemplate.ts';
import { cliCommandTemplates, findCliTemplate, listCliTemplateOptions } from './cliCommandTemplates.ts';

const write = (operation: string, given: CliParameters) => findCliTemplate(operation)!.template(given);

const region = 'eu-west-1';
const object = { bucketName: 'photos', s3Key: '2026/a.jpg' };
const copy = { sourceBucket: 'photos', sourceKey: 'a.jpg', destBucket: 'backup' };
const job = { accountId: '123456789012', jobId: 'j-1' };
const sync = { localPath: 'pictures', bucketName: 'photos' };

// An empty field counts as missing: `region: ''` adds no option, and an empty `expiresIn` falls
// back to 3600. Other rows hold less obvious rules. "getReplication" without a bucket writes
// `my-bucket`, "getBucketLocation" leaves the region out, and "syncDryRun" turns its direction
// around for "download" in lower case but not for "Download".
test.each<[string, CliParameters, string]>([
  ['listBuckets', {}, 'aws s3 ls'],
  ['listBuckets', { region }, 'aws s3 ls --region eu-west-1'],
  ['listObjects', { bucketName: 'photos', region }, 'aws s3 ls s3://photos --region eu-west-1'],
  ['listObjects', { bucketName: 'photos', prefix: 'logs/', region: '' }, 'aws s3 ls s3://photos/logs/'],
  [
    'uploadFile',
    { ...object, localFile: 'a.jpg', acl: 'private', region },
    'aws s3 cp "a.jpg" s3://photos/2026/a.jpg --region eu-west-1 --acl private',
  ],
  ['downloadFile', { ...object, localFile: '/tmp/a.jpg' }, 'aws s3 cp s3://photos/2026/a.jpg "/tmp/a.jpg"'],
  ['deleteObject', object, 'aws s3 rm s3://photos/2026/a.jpg'],
  ['copyObject', { ...copy, destKey: 'b.jpg' }, 'aws s3 cp s3://photos/a.jpg s3://backup/b.jpg'],
  [
    'syncDirectory',
    { localDir: 'a', bucketName: 'photos', prefix: 'a', region, deleteFlag: 'true' },
    'aws s3 sync "a" s3://photos/a --region eu-west-1 --delete',
  ],
  ['presignUrl', { ...object, expiresIn: '' }, 'aws s3 presign s3://photos/2026/a.jpg --expires-in 3600'],
  ['createBucket', { bucketName: 'new', region }, 'aws s3 mb s3://new --region eu-west-1'],
  ['deleteBucket', { bucketName: 'old', force: '' }, 'aws s3 rb s3://old'],
  [
    'deleteBucket',
    { bucketName: 'old', region, force: 'true' },
    'aws s3 rb s3://old --region eu-west-1 --force',
  ],
  ['headObject', object, 'aws s3api head-object --bucket photos --key="2026/a.jpg"'],
  [
    'listObjectVersions',
    { bucketName: 'photos', prefix: 'a', region },
    'aws s3api list-object-versions --bucket photos --prefix="a" --region eu-west-1',
  ],
  [
    'setBucketVersioning',
    { bucketName: 'photos', status: 'Enabled' },
    'aws s3api put-bucket-versioning --bucket photos --versioning-configuration Status=Enabled',
  ],
  ['getBucketLocation', { bucketName: 'photos', region }, 'aws s3api get-bucket-location --bucket photos'],
  [
    'getLifecycleConfiguration',
    { bucketName: 'photos', region },
    'aws s3api get-bucket-lifecycle-configuration --bucket photos',
  ],
  [
    'getNotificationConfiguration',
    { bucketName: 'photos', region },
    'aws s3api get-bucket-notification-configuration --bucket photos',
  ],
  ['getReplication', {}, 'aws s3api get-bucket-replication --bucket my-bucket'],
  ['listBatchJobs', job, 'aws s3control list-jobs --account-id 123456789012'],
  ['describeBatchJob', job, 'aws s3control describe-job --account-id 123456789012 --job-id j-1'],
  [
    'updateBatchJobStatus',
    { ...job, status: 'Cancelled', reason: 'too late', region },
    `aws s3control update-job-status --account-id 123456789012 --job-id j-1 --requested-job-status Cancelled --status-update-reason 'too late' --region eu-west-1`,
  ],
  ['syncUpload', { ...sync, exclude: '*.tmp' }, `aws s3 sync "pictures" "s3://photos" --exclude '*.tmp'`],
  ['syncDownload', { ...sync, prefix: 'a' }, 'aws s3 sync "s3://photos/a" "pictures"'],
  ['syncDryRun', { ...sync, direction: 'Download' }, 'aws s3 sync "pictures" s3://photos --dryrun'],
  ['syncDryRun', { ...sync, direction: 'download' }, 'aws s3 sync s3://photos "pictures" --dryrun'],
  ['crossBucketCopy', copy, 'aws s3 cp "s3://photos/a.jpg" "s3://backup/a.jpg"'],
  [
    'listLambdaFunctions',
    { region },
    'aws lambda list-functions --query "Functions[].{Name:FunctionName,Runtime:Runtime,Description:Description}" --region eu-west-1 --output table',
  ],
])('%s with %o', (operation, given, command) => {
  expect(write(operation, given)).toBe(command);
});

test('commands of several lines continue each line', () => {
  // Months count from 0, so this is 8 May 2026. Without dates given, the metrics command ends now
  // and starts seven days earlier, on 1 May; a running clock would change the snapshot each time.
  vi.useFakeTimers({ now: Date.UTC(2026, 4, 8) });
  // Runs also when the comparison fails, so that the faked clock does not reach later tests.
  onTestFinished(() => void vi.useRealTimers());
  // The space and the apostrophe test the quoting. Inside single quotes a shell knows no escape,
  // so the apostrophe of "it's.csv" closes them, stands in double quotes and opens them again:
  // `'"'"'`.
  const given = { bucketName: 'photos', key: 'a b.csv', manifestKey: "it's.csv", accountId: '123456789012' };
  const operations = ['putLifecycleConfiguration', 's3Select', 'getBucketMetrics', 'createBatchJob'];
  // The Chinese region changes more than `--region`: the ARNs of the batch job begin with
  // `arn:aws-cn`. The lifecycle and select commands are written without a region.
  expect(
    operations.map((operation) => write(operation, { ...given, region: 'cn-north-1' })).join('\n\n'),
  ).toMatchInlineSnapshot(`
    "aws s3api put-bucket-lifecycle-configuration \\
      --bucket photos \\
      --lifecycle-configuration '{
        "Rules": [
          {
            "ID": "MoveToIA",
            "Status": "Enabled",
            "Filter": { "Prefix": "" },
            "Transitions": [
              { "Days": 30, "StorageClass": "STANDARD_IA" }
            ]
          }
        ]
      }'

    aws s3api select-object-content \\
      --bucket photos \\
      --key='a b.csv' \\
      --expression "SELECT * FROM s3object s LIMIT 10" \\
      --expression-type SQL \\
      --input-serialization '{"CSV": {"FileHeaderInfo": "USE"}}' \\
      --output-serialization '{"JSON": {}}' \\
      output.json

    aws cloudwatch get-metric-statistics \\
      --namespace AWS/S3 \\
      --metric-name BucketSizeBytes \\
      --dimensions Name=BucketName,Value=photos Name=StorageType,Value=StandardStorage \\
      --start-time 2026-05-01T00:00:00.000Z \\
      --end-time 2026-05-08T00:00:00.000Z \\
      --period 86400 \\
      --statistics Average --region cn-north-1

    aws s3control create-job \\
      --account-id 123456789012 \\
      --operation '{"S3PutObjectTagging":{"TagSet":[{"Key":"batch","Value":"true"}]}}' \\
      --manifest '{"Spec":{"Format":"S3BatchOperations_CSV_20180820","Fields":["Bucket","Key"]},"Location":{"ObjectArn":"arn:aws-cn:s3:::photos/it'"'"'s.csv","ETag":"YOUR_ETAG"}}' \\
      --report '{"Bucket":"arn:aws-cn:s3:::photos","Prefix":"batch-reports/","Format":"Report_CSV_20180820","Enabled":true,"ReportScope":"AllTasks"}' \\
      --priority 10 \\
      --role-arn arn:aws-cn:iam::123456789012:role/YOUR_BATCH_ROLE \\
      --confirmation-required --region cn-north-1"
  `);
});

// A date without a time is midnight in UTC, so the end on 8 March gives a start on 1 March. Text
// that is no date throws before any command is written.
test('CloudWatch is asked about the seven days before a date, and about no date that is none', () => {
  expect(write('getBucketMetrics', { endTime: '2026-03-08' })).toContain(
    '--start-time 2026-03-01T00:00:00.000Z \\\n  --end-time 2026-03-08T00:00:00.000Z',
  );
  expect(() => write('getBucketMetrics', { startTime: 'last week' })).toThrow('must be valid dates');
});

test('makes up to a hundred links, one a line', () => {
  // The space and the line break around a name are dropped, and so is the empty piece after the
  // last comma: two keys remain, hence two lines.
  expect(write('presignBulk', { bucketName: 'b', keys: "a.txt, it's.txt\r\n,", region })).toBe(
    `aws s3 presign 's3://b/a.txt' --expires-in 3600 --region eu-west-1
aws s3 presign 's3://b/it'"'"'s.txt' --expires-in 3600 --region eu-west-1`,
  );
  // Returns a function because `toThrow` has to make the call itself. The keys are "0", "1" and so
  // on; a count of 0 gives an empty text and thus no key.
  const links = (count: number) => () =>
    write('presignBulk', { bucketName: 'b', keys: Array.from({ length: count }, (_, key) => key).join() });
  expect(links(100)().split('\n')).toHaveLength(100);
  expect(links(101)).toThrow('at most 100 keys');
  expect(links(0)).toThrow('At least one object key is required');
});

test('the home folder and folders that look like options stay what they are', () => {
  // Cuts the command at the object's address and keeps what follows, which is the local path as
  // the shell would get it.
  const download = (localFile: string) =>
    write('downloadFile', { ...object, localFile }).split(' s3://photos/2026/a.jpg ')[1];
  // A shell expands `~` only outside quotes, so `~/` stays in front of them. `--quiet` gets `./`,
  // or the CLI would read it as an option. A lone `-` stays as it is, since `aws s3 cp` takes it
  // for standard output. The backslash puts the Windows path into single quotes.
  expect(['~/My Pictures/a.jpg', '~/a.jpg', '--quiet', '-', 'C:\\a'].map(download)).toEqual([
    `~/'My Pictures/a.jpg'`,
    '~/"a.jpg"',
    '"./--quiet"',
    '"-"',
    `'C:\\a'`,
  ]);
});

test.each(['headObject', 'listObjectVersions', 's3Select', 'updateBatchJobStatus'])(
  '%s sends no local file in place of a name',
  (operation) => {
    for (const name of ['file:///etc/passwd', 'fileb://a']) {
      // Puts the name into all the fields that these four templates could take it from, so one
      // object serves each of them. It comes after `object`, whose `s3Key` it has to replace.
      const given = {
        ...job,
        ...object,
        s3Key: name,
        prefix: name,
        key: name,
        reason: name,
        status: 'Ready',
      };
      expect(() => write(operation, given)).toThrow(`takes "${name}" for a file on this computer`);
    }
  },
);

test('lists each template once', () => {
  const options = listCliTemplateOptions();
  expect(options).toHaveLength(cliCommandTemplates.length);
  // `Object.groupBy` keeps the order in which the categories first appear, so this checks their
  // order as well as their sizes.
  expect(
    Object.entries(Object.groupBy(options, ({ category }) => category)).map(([name, { length }]) => [
      name,
      length,
    ]),
  ).toEqual([
    ['bucket', 5],
    ['object', 10],
    ['advanced', 15],
  ]);
  // 5, 10 and 15 make 30. As many different values mean that no operation is there twice, which
  // matters because templates are found by it.
  expect(new Set(options.map(({ value }) => value)).size).toBe(30);
});
