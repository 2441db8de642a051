import { ListChecks } from 'lucide-react';
import { arnPartition } from '../../../text/s3Addresses.ts';
import { Button, useCopyText } from '../../../ui/index.ts';
import { NoSetting } from '../../setting/NoSetting.tsx';

interface Props {
  bucketName: string;
  region: string;
}

/** Stands where there are no jobs: says what they are for, and hands out the commands for them. */
export function NoBatchJobs({ bucketName, region }: Props) {
  const copyText = useCopyText();
  const copy = (command: string) =>
    copyText(command, {
      copied: { title: 'Command copied', message: 'Paste it into a terminal that has the AWS CLI.' },
      failed: { message: 'The clipboard could not be written.' },
    });
  return (
    <NoSetting icon={ListChecks}>
      <span className="text-ink">No batch jobs found for this account.</span>
      <span className="max-w-prose text-balance">
        Batch Operations let you run bulk actions — tagging, copying, restoring, or deleting tags — across
        millions of objects in a single job.
      </span>
      <span className="mt-1 flex gap-2">
        <Button variant="outline" size="sm" onClick={() => copy(createCommand(bucketName, region))}>
          Create via CLI
        </Button>
        <Button variant="outline" size="sm" onClick={() => copy(listCommand(region))}>
          List Jobs via CLI
        </Button>
      </span>
    </NoSetting>
  );
}

const account = '--account-id YOUR_ACCOUNT_ID';
const listCommand = (region: string) => `aws s3control list-jobs ${account} --region ${region}`;

/** What stands in capitals is left to the user. */
function createCommand(bucketName: string, region: string): string {
  const partition = arnPartition(region);
  const bucket = `arn:${partition}:s3:::${bucketName}`;
  const operation = { S3PutObjectTagging: { TagSet: [{ Key: 'batch', Value: 'true' }] } };
  const manifest = {
    Spec: { Format: 'S3BatchOperations_CSV_20180820', Fields: ['Bucket', 'Key'] },
    Location: { ObjectArn: `${bucket}/manifest.csv`, ETag: 'YOUR_ETAG' },
  };
  const report = {
    Bucket: bucket,
    Prefix: 'batch-reports',
    Format: 'Report_CSV_20180820',
    Enabled: true,
    ReportScope: 'AllTasks',
  };
  return [
    'aws s3control create-job',
    `${account} --region ${region}`,
    `--operation '${JSON.stringify(operation)}'`,
    `--manifest '${JSON.stringify(manifest)}'`,
    `--report '${JSON.stringify(report)}'`,
    '--priority 10',
    `--role-arn arn:${partition}:iam::YOUR_ACCOUNT_ID:role/YOUR_BATCH_ROLE`,
    '--confirmation-required',
  ].join(' \\\n  ');
}
