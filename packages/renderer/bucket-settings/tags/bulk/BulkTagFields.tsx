/*
 * Draws the choice between replacing, merging and clearing tags, and the fields that the chosen
 * mode needs. It keeps no state: each edit goes up as a partial form, and the new form comes back
 * through the props. The sample of tags in use only feeds the suggestions and the hint below them,
 * so the fields work before it arrives. Switching the mode changes nothing but the mode, so rows
 * and removal keys outlast it.
 */
import { MAX_TAGS_PER_OBJECT, type TagSample } from '@corvane/bridge/bucket-settings/tags.ts';
import type { ReactNode } from 'react';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import {
  Alert,
  FieldHint,
  InlineNotice,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
} from '../../../ui/index.ts';
import { PairFields } from '../../PairFields.tsx';
import { RemovalFields } from './RemovalFields.tsx';
import { atLeastOneRow, type TagForm, type TagFormFaults, type TagMode } from './tagChange.ts';

interface Props {
  form: TagForm;
  /**
   * Takes only the parts that change. The owner lays them over the form of its last render, so
   * parts that change together must go in one call.
   */
  onChange: (changes: Partial<TagForm>) => void;
  /**
   * Empty until a submit finds something wrong. `rows` belongs to the tag rows and `typedKey` to
   * the removal field.
   */
  faults: TagFormFaults;
  /** The tags in use, once they are known. */
  sample: TagSample | undefined;
  /**
   * True on a read-only profile and during a run. It locks the tabs as well as the fields.
   */
  isFixed: boolean;
}

/** What is to become of the tags: the choice of how, and the fields for it. */
export function BulkTagFields({ form, onChange, faults, sample, isFixed }: Props) {
  const { mode, rows } = form;
  // Without a sample there is simply nothing to suggest.
  const keys = sample?.tagKeys ?? [];
  return (
    <Tabs value={mode} onValueChange={(mode) => onChange({ mode: mode as TagMode })}>
      <TabsList className="w-full">
        <TabsTrigger value="set" disabled={isFixed}>
          Set (replace)
        </TabsTrigger>
        <TabsTrigger value="merge" disabled={isFixed}>
          Merge
        </TabsTrigger>
        <TabsTrigger value="clear" disabled={isFixed}>
          Clear all
        </TabsTrigger>
      </TabsList>
      {/* One panel for all: rows that are drawn anew would take the focus from the tabs. */}
      <TabsContent value={mode} className="grid gap-4">
        {explanations[mode]}
        <div hidden={mode === 'clear'} className="grid gap-4">
          <div className="grid gap-2">
            <PairFields
              title={mode === 'set' ? 'Tags' : 'Tags to add / overwrite'}
              addLabel={rows.length < MAX_TAGS_PER_OBJECT ? 'Add row' : 'Add row (AWS cap reached)'}
              most={MAX_TAGS_PER_OBJECT}
              nothing={null}
              name="Tag"
              rows={rows}
              faults={faults.rows ?? []}
              onChange={(rows) => onChange({ rows: atLeastOneRow(rows) })}
              isFixed={isFixed}
              suggestions={{ keys, valuesOf: (key) => valuesOf(sample, key.trim()) }}
            />
          </div>
          {mode === 'merge' && (
            <RemovalFields
              form={form}
              onChange={onChange}
              fault={faults.typedKey}
              suggestions={keys}
              isFixed={isFixed}
            />
          )}
          <FieldHint className="min-h-4">{sample && describe(sample)}</FieldHint>
        </div>
      </TabsContent>
    </Tabs>
  );
}

/**
 * Typed by mode, so a new mode does not compile until it has its explanation here.
 */
const explanations: Record<TagMode, ReactNode> = {
  set: (
    <InlineNotice variant="warning">
      <strong>Set</strong> replaces every object's full tag set with what you enter below. Existing tags not
      listed here will be removed.
    </InlineNotice>
  ),
  merge: (
    <InlineNotice>
      <strong>Merge</strong> overlays the tags you enter onto each object's existing tags (matching by key).
      Other existing tags are preserved.
    </InlineNotice>
  ),
  clear: (
    <Alert variant="destructive">
      This will remove <strong>all tags</strong> from every selected object. Lifecycle rules and bucket
      policies that match on tag values may stop matching.
    </Alert>
  ),
};

/** A key may be called as what every record has, such as "constructor". */
function valuesOf(sample: TagSample | undefined, key: string): readonly string[] {
  // Asks for an own property, since a plain lookup of "constructor" would find an inherited
  // function and not a list. With `env: ['live', 'dev']` in the sample, "env" gives both values
  // and an unknown key gives none.
  return sample && Object.hasOwn(sample.valuesByKey, key) ? sample.valuesByKey[key]! : [];
}

/**
 * Tells how far the suggestions can be relied on: 1000 scanned objects with more behind them read
 * "Suggestions from 1,000 sampled objects (more objects exist)", followed by the order of the
 * values. If no keys were found, it says that instead.
 */
function describe({ tagKeys, scanned, truncated }: TagSample): string {
  const objects = pluralizeCount(scanned, 'sampled object');
  if (tagKeys.length === 0) return `No tags to suggest were found on ${objects}.`;
  return `Suggestions from ${objects}${truncated ? ' (more objects exist)' : ''}; values are listed most common first.`;
}
