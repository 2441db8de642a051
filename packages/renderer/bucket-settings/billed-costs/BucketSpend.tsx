/*
 * Works in two reads: the first finds the active cost-allocation tags, the second asks for the
 * cost under the chosen tag with the bucket's name. The second belongs to TaggedSpend, which is
 * mounted only when there is an active tag to start with. Without one, a notice explains how to
 * activate a tag and names some that are still inactive.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { ChoiceField, InlineNotice, Section } from '../../ui/index.ts';
import { SettingReading } from '../setting/SettingReading.tsx';
import { SpendList, SpendTotal } from './SpendList.tsx';
import { useActiveCostAllocationTags, useBucketActualCost } from './useCostExplorer.ts';

/**
 * With ten inactive keys, the first eight are named and an ellipsis follows; with exactly eight
 * there is no ellipsis.
 */
const mostInactive = 8;

interface Props {
  bucketName: string;
  months: number;
}

/** What the account has paid for one bucket: AWS tells that only by a tag that names the bucket. */
export function BucketSpend(props: Props) {
  // The key "Name" is preferred as the starting choice when the account has it active, and
  // otherwise the first active tag is taken. That element exists, because the branch is entered
  // only when the list is not empty.
  const reading = useActiveCostAllocationTags();
  return (
    <Section title="This bucket — actual billed cost">
      <SettingReading
        reading={reading}
        what="account's cost-allocation tags"
        permission="ce:ListCostAllocationTags"
        loadingText="Looking for cost-allocation tags…"
      >
        {({ activeTags, hasNameTag, inactiveTags }) =>
          activeTags.length ? (
            <TaggedSpend {...props} tags={activeTags} first={hasNameTag ? 'Name' : activeTags[0]!} />
          ) : (
            <NoTags inactive={inactiveTags ?? []} />
          )
        }
      </SettingReading>
    </Section>
  );
}

/**
 * The starting key has to be one of the tags, or the field would begin with a value that is not
 * among its choices.
 */
function TaggedSpend({ bucketName, months, tags, first }: Props & { tags: string[]; first: string }) {
  // Only the first render uses the starting key. When the tags are read again, the user's own
  // choice stays.
  const [tagKey, setTagKey] = useState(first);
  const reading = useBucketActualCost({ bucketName, tagKey, months });
  // For display only: the key "Name" and the bucket "photos" give "Name=photos". The request above
  // gets both names as they are, not in their visible form.
  const scope = `${visibleName(tagKey)}=${visibleName(bucketName)}`;
  return (
    <>
      <ChoiceField<string>
        label="Cost-allocation tag key"
        hint={`Counts what is tagged ${scope}`}
        choices={Object.fromEntries(tags.map((tag) => [tag, visibleName(tag)]))}
        value={tagKey}
        onChange={setTagKey}
      />
      <SettingReading
        reading={reading}
        what="bucket's billed cost"
        permission="ce:GetCostAndUsage"
        loadingText="Querying Cost Explorer…"
      >
        {({ hasData, grandTotal, unit, months: points }) =>
          hasData ? (
            <>
              <SpendTotal
                label={`Total (last ${months} months, scope: ${scope})`}
                amount={grandTotal}
                unit={unit}
              />
              <SpendList label="Monthly spend of this bucket" points={points} />
            </>
          ) : (
            <InlineNotice>
              Cost Explorer returned zero cost for tag <code>{scope}</code>. Common causes: the tag isn't
              applied to this bucket, the tag was activated for cost allocation less than 24 hours ago, or the
              bucket genuinely had no billable spend in this window.
            </InlineNotice>
          )
        }
      </SettingReading>
    </>
  );
}

/**
 * An empty list is expected here: both passages about inactive keys then drop out, and the advice
 * names only the common key.
 */
function NoTags({ inactive }: { inactive: string[] }) {
  return (
    <InlineNotice data-testid="cost-tags-inactive">
      No cost-allocation tags are active yet, so the spend above is for the whole account: AWS Cost Explorer
      can't break down spend by bucket without one.
      {inactive.length > 0 && (
        <>
          {' '}
          This account has tag keys that aren't active yet:{' '}
          <strong>{inactive.slice(0, mostInactive).map(visibleName).join(', ')}</strong>
          {inactive.length > mostInactive && '…'}.
        </>
      )}{' '}
      Open <strong>Billing → Cost allocation tags</strong> in the AWS console, activate a tag (commonly{' '}
      <code>Name</code>
      {inactive.length > 0 && ' or one listed above'}), then tag each bucket with that key + the bucket name
      as the value. Data starts populating ~24 hours after activation.
    </InlineNotice>
  );
}
