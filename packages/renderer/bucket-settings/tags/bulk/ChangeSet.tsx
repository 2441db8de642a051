/*
 * Spells out a tag change in words and lists the objects it is for, before anything is sent. It
 * works from the finished `TagChange` and not from the form, so it shows the keys and values as
 * they will go out.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { type ToolDialogProps, ToolItems } from '../../../window/index.ts';
import type { TagChange } from './tagChange.ts';

interface Props extends Pick<ToolDialogProps, 'bucketName' | 'items'> {
  change: TagChange;
}

/** What will be sent, and for which objects. */
export function ChangeSet({ change: { mode, tags, removeKeys }, bucketName, items }: Props) {
  const added = tags.map(({ key, value }) => `${key}=${value}`);
  // Only a merge names the keys it removes. The other two modes remove by rule, so a phrase takes
  // the place of the names.
  const removed = { set: ['all others'], merge: removeKeys, clear: ['all tags'] }[mode];
  return (
    <section aria-label="Bulk tag dry-run diff" className="grid gap-2">
      <h3 className="font-medium">Exact change set</h3>
      <p className="wrap-anywhere select-text">
        Mode: {mode}. Add/replace: {listOf(added)}. Remove keys: {listOf(removed)}.
      </p>
      <ToolItems label="Objects to be changed" bucketName={bucketName} items={items} />
      <p className="text-muted">
        {pluralizeCount(items.length, 'object')} will be submitted; no object outside this list is included.
      </p>
    </section>
  );
}

/**
 * An empty list joins to an empty string, which becomes "none": no added tags read "Add/replace:
 * none."
 */
const listOf = (names: readonly string[]) => names.map(visibleName).join(', ') || 'none';
