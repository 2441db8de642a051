/*
 * Shows a card that offers a cost scan, as long as the situation allows it and no answer is known.
 * The answer is read from device storage at mount and then kept in state; choosing a button
 * updates both, so the card goes at once and stays away later. Scanning also opens the report,
 * which begins with its review.
 */
import { ScanSearch, X } from 'lucide-react';
import { useId, useState } from 'react';
import { Button, IconButton } from '../../ui/index.ts';
import { openMoneyLeaks } from '../openMoneyLeaks.ts';
import { costScanEstimateText, estimateCostScan } from './costScanEstimate.ts';
import {
  type CostScanNudge,
  type CostScanNudgeSituation,
  readCostScanNudge,
  shouldShowCostScanNudge,
  writeCostScanNudge,
} from './costScanNudge.ts';

/** Suggests to new users, once, to look for storage that costs money for nothing. */
export function CostScanSuggestion(situation: CostScanNudgeSituation) {
  const title = useId();
  // Passed as a function, so storage is read on the first render and not on later ones.
  const [answer, setAnswer] = useState(readCostScanNudge);
  // Stands after the hooks, which React needs to run in every render. The situation is checked
  // each time, so the card can still appear once buckets are there.
  if (!shouldShowCostScanNudge(situation, answer)) return null;

  const settle = (chosen: CostScanNudge) => {
    setAnswer(chosen);
    writeCostScanNudge(chosen);
  };
  return (
    <section
      data-testid="cost-scan-nudge"
      aria-labelledby={title}
      className="flex items-start gap-3 rounded-lg border border-line p-3"
    >
      <ScanSearch aria-hidden className="mt-0.5 size-4 shrink-0 text-accent" />
      <div className="min-w-0 flex-1">
        <h2 id={title} className="font-semibold">
          See what S3 is costing you
        </h2>
        <p className="text-pretty text-muted">
          A read-only scan ({costScanEstimateText(estimateCostScan())}) finds unused versions, incomplete
          uploads and cold data. You review the cost and permissions before anything runs.
        </p>
      </div>
      <div className="flex shrink-0 items-center gap-1">
        <Button variant="ghost" size="sm" onClick={() => settle('dismissed')}>
          Not now
        </Button>
        <Button
          size="sm"
          onClick={() => {
            // Counts as the answer before the review is even shown, so declining that review does
            // not bring the suggestion back.
            settle('scan');
            openMoneyLeaks(undefined, { startWithReview: true });
          }}
        >
          Scan
        </Button>
        <IconButton label="Dismiss cost scan suggestion" compact onClick={() => settle('dismissed')}>
          <X aria-hidden />
        </IconButton>
      </div>
    </section>
  );
}
