/*
 * Draws the checkbox that lets S3 write into the target bucket and, below it, a view of the policy
 * change this needs. It holds no state: the parent passes `isGranting` down and hears of each
 * change through `onChange`. The view is mounted only while the box is ticked and a target bucket
 * is named, so no plan is requested for an empty name.
 */
import { loggingServicePrincipal } from '@corvane/bridge/bucket-settings/logging.ts';
import { Checkbox, FieldHint, Label } from '../../ui/index.ts';
import { LogDeliveryPlanView } from './LogDeliveryPlanView.tsx';
import type { LogDestination } from './useBucketLogging.ts';

interface Props {
  bucketName: string;
  target: LogDestination;
  isGranting: boolean;
  /**
   * Only reports the wish. Nothing is written to a policy until the form is saved.
   */
  onChange: (isGranting: boolean) => void;
}

/** Offers to let S3 write into the target, and shows what that takes. */
export function DeliveryGrant({ bucketName, target, isGranting, onChange }: Props) {
  return (
    <div className="grid gap-3">
      <div className="grid grid-cols-[auto_1fr] gap-x-2.5 gap-y-1">
        <Checkbox
          id="logging-grant-delivery"
          aria-describedby="logging-grant-delivery-note"
          className="mt-0.5"
          checked={isGranting}
          onCheckedChange={(state) => onChange(state === true)}
        />
        <Label htmlFor="logging-grant-delivery" className="font-normal">
          Grant the S3 logging service permission to write to the target bucket
        </Label>
        <FieldHint id="logging-grant-delivery-note" className="col-start-2">
          Adds one statement to the target bucket policy ({loggingServicePrincipal} may PutObject under the
          target prefix, for logs from this bucket only). Without it, set up delivery permissions on the
          target yourself.
        </FieldHint>
      </div>
      {isGranting && target.targetBucket && <LogDeliveryPlanView bucketName={bucketName} target={target} />}
    </div>
  );
}
