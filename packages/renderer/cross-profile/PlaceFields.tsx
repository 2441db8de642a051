import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { ComponentProps, ReactNode } from 'react';
import { useStore } from 'zustand';
import { nameAmong, savedAccountsStore } from '../connections/index.ts';
import { useAccountBuckets } from '../objects/index.ts';
import { ChoiceField, Field, Section, SuggestingInput, TextField } from '../ui/index.ts';
import { type PlaceForm, prefixHint, typedPrefix } from './place.ts';

interface Props {
  title: string;
  /** Its fields' accessible names begin with this, as in "Source" of "Source bucket". */
  name: string;
  bucketPlaceholder: string;
  value: PlaceForm;
  /** What it was when the form was opened. */
  initial: PlaceForm;
  onChange: (value: PlaceForm) => void;
  /** Stands beside the label of the profile. */
  info?: ReactNode;
  bucketLabel?: string;
  /** How the field of the prefix differs from others; nothing where the whole bucket is meant. */
  prefixField: Partial<ComponentProps<typeof TextField>> | undefined;
  /** Further fields. */
  children?: ReactNode;
}

/** One side of a transfer: through which saved profile it is reached, its bucket and the prefix. */
export function PlaceFields({
  title,
  name,
  bucketPlaceholder,
  value,
  initial,
  onChange,
  info,
  bucketLabel = 'Bucket',
  prefixField,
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
            onChange={(accountId) => onChange({ ...value, accountId })}
          />
          <Field label={bucketLabel}>
            {(attributes) => (
              <SuggestingInput
                {...attributes}
                aria-label={`${name} bucket`}
                placeholder={bucketPlaceholder}
                value={value.bucket}
                suggestions={buckets.data ?? []}
                onValueChange={(bucket) => onChange({ ...value, bucket })}
              />
            )}
          </Field>
          {prefixField && (
            <TextField
              label="Prefix"
              hint={prefixHint}
              {...prefixField}
              aria-label={`${name} prefix`}
              value={value.prefix}
              onChange={(text) => onChange({ ...value, prefix: typedPrefix(text, initial.prefix) })}
            />
          )}
          {children}
        </div>
      </Section>
    </div>
  );
}
