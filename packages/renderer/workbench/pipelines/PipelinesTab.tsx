import { Workflow } from 'lucide-react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useBucketRegion } from '../../hooks/useBucketRegion.ts';
import { PageState } from '../../ui/index.ts';
import type { BuildTabProps } from '../../window/index.ts';
import { BuildPanel } from '../build/BuildPanel.tsx';
import { PipelineTemplates } from './PipelineTemplates.tsx';

/** Functions for a bucket's new objects. */
export function PipelinesTab({ selectedBucket }: Pick<BuildTabProps, 'selectedBucket'>) {
  return (
    <BuildPanel
      panel="pipeline-templates"
      title="Pipeline templates"
      description="A function that S3 calls for each new object of a bucket, with what deploys it. What it does with the object is yours to write."
    >
      {selectedBucket ? (
        <TemplatesOf bucketName={selectedBucket} />
      ) : (
        <PageState
          variant="empty"
          icon={<Workflow />}
          title="Select a bucket first"
          description="A pipeline belongs to one bucket. Choose it in the sidebar."
        />
      )}
    </BuildPanel>
  );
}

/** A function must be in the Region of the bucket that calls it. */
function TemplatesOf({ bucketName }: { bucketName: string }) {
  const reading = useBucketRegion(bucketName);
  return (
    <SettingReading
      reading={reading}
      what="Region of this bucket"
      permission="s3:GetBucketLocation"
      loadingText="Looking where the bucket is"
    >
      {({ region }) => <PipelineTemplates bucketName={bucketName} region={region} />}
    </SettingReading>
  );
}
