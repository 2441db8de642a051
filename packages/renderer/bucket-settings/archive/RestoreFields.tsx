/*
 * Renders the inputs for archive type, retrieval tier and days, with warnings under the choice
 * they concern. It keeps no state of its own: the typed form comes in beside the order read for
 * it, and each edit goes out through `onChange` as a whole new form. What is shown as selected
 * comes from the order's choice, while the days field shows the raw text. Warnings come from
 * `findMismatches` and block nothing here; only a missing number of days puts a fault on a field.
 */
import type { RestoreMode, RestoreTier } from '@corvane/bridge/bucket-settings/archive.ts';
import { Gauge, type LucideIcon, PiggyBank, Zap } from 'lucide-react';
import {
  Badge,
  type BadgeProps,
  InlineNotice,
  RadioGroup,
  RadioGroupOption,
  TextField,
} from '../../ui/index.ts';
import { MismatchNotice } from './MismatchNotice.tsx';
import { findMismatches, isComplete, type Mismatch, type RestoreForm } from './restoreForm.ts';
import type { RestoreOrder } from './useRestore.ts';

interface TierOption {
  tier: RestoreTier;
  icon: LucideIcon;
  /** How long it takes, by storage class. */
  times: readonly string[];
  /**
   * Shown as text inside the option, so the price hint does not rest on the colour alone.
   */
  badge: string;
  colour: BadgeProps['variant'];
}

/**
 * Options appear in this order. Each `times` entry also serves as a React key, so the texts must
 * differ within one option. Expedited is filtered out for Intelligent-Tiering, where `readForm`
 * turns it into Standard.
 */
const restoreTierOptions: readonly TierOption[] = [
  {
    tier: 'Bulk',
    icon: PiggyBank,
    times: ['5–12h (Glacier)', '~48h (Deep Archive)'],
    badge: 'Cheapest',
    colour: 'success',
  },
  {
    tier: 'Standard',
    icon: Gauge,
    times: ['3–5h (Glacier)', '~12h (Deep Archive)'],
    badge: 'Default',
    colour: 'warning',
  },
  {
    tier: 'Expedited',
    icon: Zap,
    times: ['1–5 min (Glacier)', 'not supported for Deep Archive'],
    badge: 'Most expensive',
    colour: 'destructive',
  },
];

const daysHint =
  "After this window the temporary copy is removed; the object stays in Glacier / Deep Archive. You're charged for the temporary copy at S3 Standard pricing for the chosen window.";
/**
 * Added after `daysHint` only for two or more objects, because the days are counted anew for
 * copies that already exist.
 */
const daysHintForMany = 'Copies that are there already end then as well, even if they were to stay longer.';

interface Props {
  /**
   * Needed beside the order because `choice.days` is undefined for input such as "0" or "400"; a
   * field bound to that would lose what was typed.
   */
  form: RestoreForm;
  /** What the form means for the objects. */
  order: RestoreOrder;
  /**
   * Takes the complete form, not a patch, so each handler spreads the current one to keep the
   * other fields.
   */
  onChange: (form: RestoreForm) => void;
}

/** How archived objects are to come back. */
export function RestoreFields({ form, order, onChange }: Props) {
  const { bucketName, items, choice, isShorter } = order;
  // Read from the choice, as `form.restoreMode` may still be undefined and `form.tier` may not
  // apply. With Expedited in the form and Intelligent-Tiering as type, the choice says Standard,
  // so the selected radio is one that is displayed.
  const { restoreMode, tier } = choice;
  // Worked out on each render from storage classes. For one INTELLIGENT_TIERING and two GLACIER
  // objects under the glacier type, this gives one partial mismatch, "for 1 of 3 objects".
  const mismatches = findMismatches(items, choice);
  // Taking the first match loses nothing: the two `restoreMode` causes need opposite archive
  // types, and `tier` has a single cause. Without a match the result is undefined, which React
  // renders as nothing.
  const noticeOf = (field: Mismatch['field']) => {
    const mismatch = mismatches.find((one) => one.field === field);
    return mismatch && <MismatchNotice mismatch={mismatch} bucketName={bucketName} />;
  };
  // Hides Expedited and replaces the days field with a notice. The typed days stay in the form, so
  // they reappear on switching back.
  const isTiered = restoreMode === 'intelligent-tiering';
  return (
    <>
      <fieldset>
        <legend className="mb-1.5 font-medium">Archive type</legend>
        <RadioGroup
          value={restoreMode}
          // The tier that holds now stays: who looks at the other type does not get a dearer one back.
          onValueChange={(mode) => onChange({ ...form, tier, restoreMode: mode as RestoreMode })}
          className="grid-cols-2"
        >
          <RadioGroupOption
            card
            value="glacier"
            title="Glacier / Deep Archive"
            description="Standalone archive storage classes."
          />
          <RadioGroupOption
            card
            value="intelligent-tiering"
            title="Intelligent-Tiering"
            description="Archive / Deep-Archive Access sub-tiers."
          />
        </RadioGroup>
        {noticeOf('restoreMode')}
      </fieldset>
      <fieldset>
        <legend className="mb-1.5 font-medium">Retrieval tier</legend>
        <RadioGroup
          value={tier}
          onValueChange={(chosen) => onChange({ ...form, tier: chosen as RestoreTier })}
          className="grid-cols-3"
        >
          {restoreTierOptions
            .filter((option) => !isTiered || option.tier !== 'Expedited')
            .map(({ tier, icon: Icon, times, badge, colour }) => (
              <RadioGroupOption
                key={tier}
                card
                icon={<Icon />}
                value={tier}
                title={tier}
                description={
                  <>
                    <Badge variant={colour} className="my-1 flex">
                      {badge}
                    </Badge>
                    {times.map((time) => (
                      <span key={time} className="block">
                        {time}
                      </span>
                    ))}
                  </>
                }
              />
            ))}
        </RadioGroup>
        {noticeOf('tier')}
      </fieldset>
      {isTiered ? (
        <InlineNotice title="Intelligent-Tiering restore">
          Intelligent-Tiering archive restores don't take a "Days" value — AWS keeps the restored copy until
          the object's next access pattern triggers a tier transition. The tier selector controls retrieval
          speed only.
        </InlineNotice>
      ) : (
        <>
          <TextField
            label="Keep restored copy for (days)"
            fault={isComplete(choice) ? undefined : 'Enter a whole number from 1 to 365 days, for example 7.'}
            hint={isShorter ? '' : items.length > 1 ? `${daysHint} ${daysHintForMany}` : daysHint}
            type="number"
            min={1}
            max={365}
            step={1}
            value={form.days}
            className="w-28"
            onChange={(days) => onChange({ ...form, days })}
          />
          {isShorter && (
            <InlineNotice variant="warning" title="This ends the copy earlier">
              S3 counts the days from now. As it is, the copy stays longer.
            </InlineNotice>
          )}
        </>
      )}
    </>
  );
}
