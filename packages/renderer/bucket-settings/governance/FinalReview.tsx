import type { GovernedObject } from '@corvane/bridge/bucket-settings/governance.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { InlineNotice } from '../../ui/index.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { consequencesOf } from './consequencesOf.ts';
import type { GovernanceChange } from './governanceForm.ts';

interface Props {
  change: GovernanceChange;
  objects: readonly GovernedObject[];
  /** These objects and perhaps others, as they were listed. */
  items: readonly ObjectListItem[];
}

/** What the user reads last: what is done to how many objects, and what that brings with it. */
export function FinalReview({ change, objects, items }: Props) {
  return (
    <InlineNotice
      ref={focusWhenDrawn}
      tabIndex={-1}
      variant="warning"
      title="Final review"
      className="scroll-my-5"
    >
      <p className="first-letter:uppercase">
        {summaryOf(change)} on {formatCount(objects.length)} object version(s).
      </p>
      <ul className="mt-1 list-disc space-y-1 pl-4 text-ink">
        {consequencesOf(change, objects, items).map((text) => (
          <li key={text}>{text}</li>
        ))}
      </ul>
    </InlineNotice>
  );
}

/** So that it is in sight and read out, and no key that is still held down confirms it. */
const focusWhenDrawn = (notice: HTMLElement | null) => notice?.focus();

function summaryOf(change: GovernanceChange): string {
  switch (change.kind) {
    case 'metadata':
      return `${change.patch.mode} metadata`;
    case 'legal-hold':
      return `Set legal hold ${change.status}`;
    case 'retention':
      return `Set ${change.mode} retention`;
  }
}
