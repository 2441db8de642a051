import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { nameAmong, savedAccountsStore } from '../connections/index.ts';
import { useAccountBuckets } from '../objects/index.ts';
import { ChoiceField, Field, Section, SuggestingInput } from '../ui/index.ts';
import type { PlaceForm } from './place.ts';

interface Props {
  title: string;
  /** Its fields' accessible names begin with this, as in "Source" of "Source bucket". */
  name: string;
  bucketPlaceholder: string;
  value: PlaceForm;
  onChange: (changes: Partial<PlaceForm>) => void;
  /** Stands beside the label of the profile. */
  info?: ReactNode;
  bucketLabel?: string;
  /** What there is besides the profile and the bucket. */
  children: ReactNode;
}

/** One side of a transfer: through which saved profile it is reached, and its bucket. */
export function PlaceFields({
  title,
  name,
  bucketPlaceholder,
  value,
  onChange,
  info,
  bucketLabel = 'Bucket',
  children,
}: Props) {
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const account = accounts.find(({ id }) => id === value.accountId);
  const buckets = useAccountBuckets(account);
  return (
    <div className="min-w-0 rounded-md border border-line px-4 pt-2 pb-4">
      <Section title={title}>
        <div className="grid gap-3">
          <ChoiceField
            label="Saved profile"
            name={`${name} profile`}
            info={info}
            choices={Object.fromEntries(
              accounts.map((one) => [one.id, visibleName(nameAmong(accounts, one))]),
            )}
            value={value.accountId}
            disabled={accounts.length === 0}
            placeholder={accounts.length === 0 ? 'Add a saved profile first' : 'Select profile'}
            onChange={(accountId) => onChange({ accountId })}
          />
          <Field label={bucketLabel}>
            {(attributes) => (
              <SuggestingInput
                {...attributes}
                aria-label={`${name} bucket`}
                placeholder={bucketPlaceholder}
                value={value.bucket}
                suggestions={buckets.data ?? []}
                onValueChange={(bucket) => onChange({ bucket })}
              />
            )}
          </Field>
          {children}
        </div>
      </Section>
    </div>
  );
}
