/*
 * Draws one access point as a card: its name, where it can be reached from, its alias, and buttons
 * for its policy and its deletion. It keeps no state of its own. The parent says whether the card
 * is selected or held, and clicks go back to it through `onToggle` and `onDelete`.
 */
import type { AccessPointSummary } from '@corvane/bridge/bucket-settings/accessPoints.ts';
import { Button, ExactName, mergeClassNames } from '../../ui/index.ts';
import { CardButton } from '../setting/CardButton.tsx';
import { SettingCard } from '../setting/SettingCard.tsx';

interface Props {
  point: AccessPointSummary;
  /** Its policy is shown. */
  isSelected: boolean;
  /** It cannot be deleted now. */
  isHeld: boolean;
  onToggle: () => void;
  onDelete: () => void;
}

/** One access point. A click anywhere on it shows its policy. */
export function AccessPointCard({ point, isSelected, isHeld, onToggle, onDelete }: Props) {
  const { name, networkOrigin = 'Internet', alias } = point;
  return (
    <SettingCard
      className={mergeClassNames('cursor-pointer hover:bg-hover', isSelected && 'border-accent bg-selected')}
      onClick={({ target }) => {
        // Clicks on the buttons bubble up to the card. Without this test, a click on delete would
        // toggle the policy too. `closest` also catches a click on something inside a button.
        const isButton = (target as Element).closest('button');
        // Who marks the alias to copy it wants nothing else.
        const isMarking = getSelection()?.isCollapsed === false;
        // Where `getSelection()` gives null, nothing counts as marked and the click toggles.
        if (!isButton && !isMarking) onToggle();
      }}
      name={<ExactName name={name} />}
      actions={
        <>
          <Button
            variant="outline"
            size="sm"
            aria-label={`Policy of ${name}`}
            aria-expanded={isSelected}
            onClick={onToggle}
          >
            Policy
          </Button>
          <CardButton label={`Delete access point ${name}`} disabled={isHeld} onClick={onDelete} />
        </>
      }
    >
      <span className="text-muted">
        {networkOrigin}
        {alias && (
          <>
            {' — '}
            <ExactName name={alias} />
          </>
        )}
      </span>
    </SettingCard>
  );
}
