/*
 * Checks first whether Cost Explorer can be used, and only then shows the paid readings below it.
 * The status decides between the spend views and a notice that names the obstacle and offers
 * another check. Since the spend views are not mounted until the status is enabled, they ask for
 * nothing before that. Both work on the same number of months, which is held here.
 */
import type { CostExplorerStatus } from '@corvane/bridge/cost/costExplorer.ts';
import { useState } from 'react';
import { InlineNotice, NoticeButton, Separator } from '../../ui/index.ts';
import { SettingReading } from '../setting/SettingReading.tsx';
import { AccountSpend } from './AccountSpend.tsx';
import { BucketSpend } from './BucketSpend.tsx';
import { useCostExplorerStatus } from './useCostExplorer.ts';

/** What AWS has billed for S3: for the account and, if there is one, for a bucket. */
export function CostsSection({ bucketName }: { bucketName: string }) {
  const reading = useCostExplorerStatus();
  // Kept above both views so that they cover the same period; the bucket view is keyed by name and
  // starts afresh for another bucket, while this choice stays.
  const [months, setMonths] = useState(6);
  return (
    <SettingReading
      reading={reading}
      what="state of Cost Explorer"
      loadingText="Checking Cost Explorer access…"
    >
      {(status) =>
        status.enabled ? (
          <>
            <AccountSpend months={months} onMonthsChange={setMonths} />
            <Separator />
            {bucketName && <BucketSpend key={bucketName} bucketName={bucketName} months={months} />}
            <p className="text-muted text-xs">
              Source: AWS Cost Explorer (<code>UnblendedCost</code>, last 13 months max). The estimate shown
              next to each bucket in the sidebar is a separate, size-based projection — Cost Explorer reflects
              what AWS actually charged, including requests, data transfer, retrievals, replication, and KMS.
            </p>
          </>
        ) : (
          <Unavailable
            status={status}
            isChecking={reading.isFetching}
            onCheck={() => void reading.refetch()}
          />
        )
      }
    </SettingReading>
  );
}

/**
 * The Record type demands an entry for every reason, which is why ok is here too. An entry without
 * a text leaves the explanation to the detail of the status.
 */
const obstacles: Record<CostExplorerStatus['reason'], { title: string; text?: string }> = {
  ok: { title: 'Cost Explorer unavailable' },
  unknown: { title: 'Cost Explorer unavailable' },
  unsupported: {
    title: 'Costs need AWS',
    text: 'Cost Explorer tells what AWS has billed. This connection is to another server.',
  },
  'credentials-missing': { title: 'Not signed in', text: 'Sign in to AWS to see actual costs.' },
  'access-denied': {
    title: 'Cost Explorer access denied',
    text: 'The current credentials lack ce:GetCostAndUsage. Attach a policy that grants ce:* (or at least GetCostAndUsage and ListCostAllocationTags) to view billed costs.',
  },
  'service-not-enabled': {
    title: 'Cost Explorer not enabled',
    text: 'Cost Explorer must be enabled once per account in the Billing console (free, takes ~24 hours to backfill data).',
  },
};

interface UnavailableProps {
  status: CostExplorerStatus;
  /**
   * True during any fetch of the status, also one repeated while this notice is already on screen.
   */
  isChecking: boolean;
  onCheck: () => void;
}

function Unavailable({ status: { reason, detail }, isChecking, onCheck }: UnavailableProps) {
  // The detail counts only where the obstacle has no text: unknown shows it, access-denied keeps
  // its own. With || an empty detail also gives way to the general sentence.
  const { title, text = detail || 'Unknown error from Cost Explorer.' } = obstacles[reason];
  return (
    <InlineNotice variant="warning" title={title}>
      {text}
      <NoticeButton loading={isChecking} onClick={onCheck}>
        Check again
      </NoticeButton>
    </InlineNotice>
  );
}
