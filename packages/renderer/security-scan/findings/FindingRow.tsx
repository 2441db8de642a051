/*
 * Draws one finding as a card with its severity, its place and the evidence, if there is some.
 * Only an open finding gets buttons, and their work is done by useFindingChanges; the card itself
 * keeps no state. Dismiss is offered for each open finding, Fix just for the categories about
 * public access.
 */
import {
  type PiiFinding,
  PUBLIC_FINDING_CATEGORIES,
  type Severity,
} from '@corvane/bridge/security-scan/findings.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { SettingCard } from '../../bucket-settings/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Badge, type BadgeProps, Button, ExactName } from '../../ui/index.ts';
import { useFindingChanges } from './useFindingChanges.ts';

const looks: Record<Severity, BadgeProps['variant']> = {
  high: 'destructive',
  medium: 'warning',
  low: 'outline',
};
/**
 * Widened to plain strings, because includes on a narrower element type would refuse a category
 * that is not in the list.
 */
const fixable: readonly string[] = PUBLIC_FINDING_CATEGORIES;

interface Props {
  finding: PiiFinding;
  /**
   * Disables Fix, which changes access to the bucket or object; Dismiss stays usable.
   */
  isReadOnly: boolean;
}

/** Something that a scan has found, and what can be done about it. */
export function FindingRow({ finding, isReadOnly }: Props) {
  const { key, severity, category, detector, evidence, bytePosition, status } = finding;
  // For a public bucket policy, fix may ask before it acts, which the dots in that button's label
  // announce.
  const { fix, dismiss } = useFindingChanges(finding);
  // An empty key means that the finding is about the bucket as a whole. The place also goes into
  // the labels of the buttons, so that a screen reader can tell those of different rows apart.
  const place = key || 'The bucket itself';
  return (
    <SettingCard
      name={detector}
      badges={
        <Badge variant={looks[severity]} className="capitalize">
          {severity}
        </Badge>
      }
      actions={
        status === 'open' && (
          <>
            {fixable.includes(category) && (
              <Button
                size="sm"
                variant="outline"
                aria-label={`Fix: ${detector}, ${place}`}
                disabled={isReadOnly}
                loading={fix.isPending}
                onClick={() => fix.run()}
              >
                {category === 'public_bucket_policy' ? 'Fix…' : 'Fix'}
              </Button>
            )}
            <Button
              size="sm"
              variant="ghost"
              aria-label={`Dismiss: ${detector}, ${place}`}
              loading={dismiss.isPending}
              onClick={() => dismiss.run()}
            >
              Dismiss
            </Button>
          </>
        )
      }
    >
      <p>{key ? <ExactName name={key} /> : place}</p>
      {evidence && (
        <p className="text-muted text-xs">
          <code>{visibleText(evidence)}</code>
          {bytePosition !== undefined && ` at byte ${formatCount(bytePosition)}`}
        </p>
      )}
    </SettingCard>
  );
}
