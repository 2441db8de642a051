/*
 * Shows the panels for the selected bucket: the graph of its receivers, a form that test-fires an
 * event, and the templates. PipelinesOf owns the test event, because two panels change it: the
 * graph picks a function through tryOut, and the form edits both fields. The form and the
 * templates each sit in InRegion and wait for the bucket's Region, while the graph does not need
 * it.
 */
import { Workflow } from 'lucide-react';
import { useRef } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { useBucketRegion } from '../../hooks/useBucketRegion.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { PageState } from '../../ui/index.ts';
import type { BuildTabProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../WorkbenchPanel.tsx';
import { PipelineGraph } from './PipelineGraph.tsx';
import { PipelineTemplates } from './PipelineTemplates.tsx';
import { type TestEvent, TestFire } from './TestFire.tsx';

/** What happens when something happens in a bucket. */
export function PipelinesTab({ selectedBucket }: Pick<BuildTabProps, 'selectedBucket'>) {
  // The key makes React mount everything anew when the bucket changes, so state such as the chosen
  // template does not pass from one bucket to the next.
  if (selectedBucket) return <PipelinesOf key={selectedBucket} bucketName={selectedBucket} />;
  return (
    <PageState
      variant="empty"
      icon={<Workflow />}
      title="Select a bucket first"
      description="A pipeline belongs to one bucket. Choose it in the sidebar."
    />
  );
}

const nothingTyped: TestEvent = { functionName: '', key: '' };

function PipelinesOf({ bucketName }: { bucketName: string }) {
  // Until something has been kept for this bucket the hook gives undefined, and the empty event
  // stands in.
  const [event = nothingTyped, keep] = useKeptEdits<TestEvent>('test event', { bucketName });
  const testFire = useRef<HTMLDivElement>(null);
  const tryOut = (functionName: string) => {
    // Just the function is replaced; a key that was typed before stays.
    keep({ ...event, functionName });
    testFire.current?.scrollIntoView({ block: 'center' });
    // Index 1 is the object key, the second input of the form, since the function's name has just
    // been filled in. An input added before it would take the focus instead. Without preventScroll
    // the focus could undo the centring above. While the Region is still being read there is no
    // input, and nothing is focused.
    testFire.current?.querySelectorAll('input')[1]?.focus({ preventScroll: true });
  };
  return (
    <>
      <WorkbenchPanel
        panel="pipeline-view"
        title="Pipeline graph"
        description="Who is told of what happens in this bucket."
      >
        <PipelineGraph bucketName={bucketName} onTry={tryOut} />
      </WorkbenchPanel>
      <WorkbenchPanel
        panel="test-fire"
        title="Test-fire an S3 event"
        description="Sends a function the event of a new object, without touching any. It does all that it does for a real one."
      >
        <div ref={testFire}>
          <InRegion bucketName={bucketName}>
            {(region) => <TestFire bucketName={bucketName} region={region} event={event} onChange={keep} />}
          </InRegion>
        </div>
      </WorkbenchPanel>
      <WorkbenchPanel
        panel="pipeline-templates"
        title="Pipeline templates"
        description="A function that S3 calls for each new object of a bucket, with what deploys it. What it does with the object is yours to write."
      >
        <InRegion bucketName={bucketName}>
          {(region) => <PipelineTemplates bucketName={bucketName} region={region} />}
        </InRegion>
      </WorkbenchPanel>
    </>
  );
}

/** A function must be in the Region of the bucket that calls it. */
function InRegion({
  bucketName,
  children,
}: {
  bucketName: string;
  children: (region: string) => React.ReactNode;
}) {
  // The children are a function because they need a Region: they are called once it has been read,
  // and until then SettingReading stands in their place.
  return (
    <SettingReading
      reading={useBucketRegion(bucketName)}
      what="Region of this bucket"
      permission="s3:GetBucketLocation"
      loadingText="Looking where the bucket is"
    >
      {({ region }) => children(region)}
    </SettingReading>
  );
}
