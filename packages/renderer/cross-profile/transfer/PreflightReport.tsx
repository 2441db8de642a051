/*
 * Shows the outcome of a preflight: an error, or the checks with the chosen route, the first
 * object and the warnings. Error and result are tested separately, so neither hides the other.
 * Texts from the result go through helpers for visible text before they are shown, except the
 * route, which is looked up by its strategy in the names for the destination's profile.
 */
import type { CrossProfilePreflightResult, PreflightCheck } from '@corvane/bridge/cross-profile/preflight.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { Alert, ExactName, mergeClassNames } from '../../ui/index.ts';
import { routeNames } from '../routeNames.ts';

/**
 * Keyed by check status, as is the table of spoken words below; a new status needs an entry in
 * both.
 */
const tones = { pass: 'text-success', warning: 'text-warning', fail: 'text-danger' };
const spoken = { pass: 'Passed', warning: 'Warning', fail: 'Failed' };

interface Props {
  /** The profile of the destination. */
  accountId: string;
  result: CrossProfilePreflightResult | undefined;
  error: string | undefined;
}

/** What was found out before a transfer. */
export function PreflightReport({ accountId, result, error }: Props) {
  // The result sits in a status region, so screen readers announce it when it arrives without the
  // focus moving. Parts that are empty or missing leave no gap, as they are not drawn at all.
  return (
    <div className="grid gap-2">
      {error && <Alert variant="destructive">{error}</Alert>}
      {result && (
        <div role="status" className="grid select-text gap-2">
          {result.checks.length > 0 && (
            <ul className="grid gap-1.5">
              {result.checks.map((check) => (
                <CheckLine key={check.id} {...check} />
              ))}
            </ul>
          )}
          {result.recommendedStrategy && (
            <p>
              <span className="font-medium">Selected route:</span>{' '}
              {routeNames(accountId)[result.recommendedStrategy]}
            </p>
          )}
          {result.firstKey && (
            <p className="wrap-anywhere">
              <span className="font-medium">First object:</span> <ExactName name={result.firstKey} />
            </p>
          )}
          {result.warnings.map((warning) => (
            <p key={warning} className="wrap-anywhere text-warning">
              {visibleText(warning)}
            </p>
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * A warning and a failure share one icon, so colour and the spoken name are what tell them apart.
 */
function CheckLine({ label, status, detail }: PreflightCheck) {
  const Icon = status === 'pass' ? CircleCheck : TriangleAlert;
  // What has failed begins with what was done, which is mostly the label.
  const stage = `${label}: `;
  // The label is printed first, so a detail that repeats it is cut: label "Read source" with
  // detail "Read source: denied" reads "Read source: denied" and not "Read source: Read source:
  // denied". The comparison uses the raw texts, before they are made visible, so that the cut
  // length fits.
  return (
    <li className="flex gap-2">
      <Icon
        role="img"
        aria-label={spoken[status]}
        className={mergeClassNames('mt-0.5 size-4 shrink-0', tones[status])}
      />
      <span className="wrap-anywhere min-w-0">
        <span className="font-medium">{visibleText(label)}:</span>{' '}
        {visibleText(detail.startsWith(stage) ? detail.slice(stage.length) : detail)}
      </span>
    </li>
  );
}
