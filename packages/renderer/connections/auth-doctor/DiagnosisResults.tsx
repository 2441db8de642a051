/*
 * Shows a finished diagnosis: a notice with the overall verdict, the target and the identity if
 * one is known, then a row for each check. Two tables turn the verdict and the statuses into
 * words, colours and icons, so the components only look them up. While a new run is under way the
 * old findings stay, dimmed and marked as busy.
 */
import type { AuthCheck, AuthDiagnosis } from '@corvane/bridge/sign-in/authDoctor.ts';
import { CircleCheck, CircleMinus, CircleX, Info, TriangleAlert } from 'lucide-react';
import { InlineNotice, mergeClassNames, StatusBadge } from '../../ui/index.ts';

/**
 * Spread into InlineNotice as props, so the keys have to be names of its props.
 */
const verdicts = {
  healthy: { variant: 'success', title: 'Authentication looks healthy' },
  warning: { variant: 'warning', title: 'Works now, but needs attention' },
  failing: { variant: 'danger', title: 'Authentication is failing' },
} as const;

/**
 * `as const` keeps each variant a literal type, not a plain string, as it is passed on to
 * StatusBadge.
 */
const statuses = {
  pass: { word: 'Pass', variant: 'success', Icon: CircleCheck, tone: 'text-success' },
  warn: { word: 'Warning', variant: 'warning', Icon: TriangleAlert, tone: 'text-warning' },
  fail: { word: 'Fail', variant: 'danger', Icon: CircleX, tone: 'text-danger' },
  info: { word: 'Info', variant: 'info', Icon: Info, tone: 'text-info' },
  skipped: { word: 'Skipped', variant: 'neutral', Icon: CircleMinus, tone: 'text-muted' },
} as const;

/** What a diagnosis has found, with the step that ends it. */
export function DiagnosisResults({ result, isOutdated }: { result: AuthDiagnosis; isOutdated: boolean }) {
  const { overall, targetLabel, identity, checks } = result;
  return (
    <section
      aria-label="Diagnosis results"
      aria-busy={isOutdated}
      className={mergeClassNames('grid gap-2 transition-opacity', isOutdated && 'opacity-60')}
    >
      <InlineNotice {...verdicts[overall]}>
        <p>{targetLabel}</p>
        {identity?.arn && <p className="font-mono text-xs">{identity.arn}</p>}
      </InlineNotice>
      <ul aria-label="Findings" className="divide-y divide-line rounded-md border border-line">
        {checks.map((check) => (
          <Finding key={check.id} check={check} />
        ))}
      </ul>
    </section>
  );
}

/**
 * Renders one check. Its fix appears only for "fail" and "warn", so a fix that comes with another
 * status is not shown. For "pass" the label and the summary share a line; otherwise the label has
 * its own.
 */
function Finding({ check: { label, status, summary, detail, fix } }: { check: AuthCheck }) {
  const { word, variant, Icon, tone } = statuses[status];
  return (
    <li className="wrap-anywhere flex select-text items-start gap-2.5 px-3 py-2">
      <Icon aria-hidden className={mergeClassNames('mt-0.5 size-4 shrink-0', tone)} />
      <div className="min-w-0 flex-1">
        {/* What works takes little room, so that the rest stands out. */}
        <b className={mergeClassNames('font-medium', status === 'pass' ? 'mr-2' : 'block')}>{label}</b>
        <span className={mergeClassNames(status === 'pass' && 'text-muted')}>{summary}</span>
        {detail && <p className="text-muted text-xs">{detail}</p>}
        {fix && (status === 'fail' || status === 'warn') && (
          <p className="mt-1.5">
            <b className="font-medium">Fix:</b> {fix}
          </p>
        )}
      </div>
      <StatusBadge variant={variant} icon={false}>
        {word}
      </StatusBadge>
    </li>
  );
}
