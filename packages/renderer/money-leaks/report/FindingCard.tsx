/*
 * Shows one finding with its monthly amount, its evidence and, where there is one, the way to a
 * fix. The button only opens `FixReviewDialog`; when that reports the rule as applied, `onFixed`
 * tells the parent, which hands `isFixed` back down. The card keeps no record of the fix itself,
 * only whether the review is open.
 */
import type { LeakSeverity, MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { SettingCard } from '../../bucket-settings/index.ts';
import { Badge, type BadgeProps, Button, CollapsibleSection, StatusBadge } from '../../ui/index.ts';
import { FixReviewDialog } from '../fixes/FixReviewDialog.tsx';
import { formatFindingMonthly } from '../texts/findingTexts.ts';

/**
 * A `Record` over the severities, so a new one does not compile until it has a look here.
 */
const looks: Record<LeakSeverity, BadgeProps['variant']> = {
  high: 'destructive',
  medium: 'warning',
  low: 'outline',
  info: 'secondary',
};

interface Props {
  finding: MoneyLeakFinding;
  /**
   * Owned by the parent. It swaps the button and its dialog for the success badge, so the same fix
   * is not offered twice.
   */
  isFixed: boolean;
  onFixed: () => void;
}

/** Something that costs money for nothing: how much, how that is known, and what ends it. */
export function FindingCard({ finding, isFixed, onFixed }: Props) {
  const { title, severity, summary, costBasis, evidence, recommendation, fix, fixLabel, bucket, region } =
    finding;
  const [isReviewing, setReviewing] = useState(false);
  // A fix is offered only if the finding names the fix, its label, the bucket and the region,
  // since the dialog's target needs them. A finding that lacks one of these still shows its
  // recommendation as text.
  return (
    <SettingCard
      name={visibleText(title)}
      badges={<Badge variant={looks[severity]}>{severity}</Badge>}
      actions={<span className="mt-1 mr-1 font-semibold tabular-nums">{formatFindingMonthly(finding)}</span>}
    >
      <p className="text-muted">{visibleText(summary)}</p>
      <CollapsibleSection title="How this was worked out" className="mt-1">
        <ul className="ml-4 grid list-disc gap-1 text-muted">
          {[costBasis, ...evidence].map((line) => (
            <li key={line}>{visibleText(line)}</li>
          ))}
        </ul>
      </CollapsibleSection>
      <p>{visibleText(recommendation)}</p>
      {isFixed && (
        <StatusBadge variant="success" className="mt-1">
          Rule added. S3 applies it within a day or two.
        </StatusBadge>
      )}
      {fix && fixLabel && bucket && region && !isFixed && (
        <>
          <Button
            size="sm"
            variant="outline"
            className="mt-1 w-fit"
            aria-label={visibleText(`${fixLabel}: ${bucket}`)}
            onClick={() => setReviewing(true)}
          >
            {visibleText(fixLabel)}…
          </Button>
          <FixReviewDialog
            isOpen={isReviewing}
            onOpenChange={setReviewing}
            target={{ bucketName: bucket, region, fix }}
            onApplied={onFixed}
          />
        </>
      )}
    </SettingCard>
  );
}
