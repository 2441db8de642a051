/*
 * Turns the text of the policy editor into a verdict and a list of statement cards. The text is
 * deferred first, then parsed once for each deferred value, and that result feeds the notice, the
 * version line and the cards. Unread and blank text get a note instead of a verdict.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useDeferredValue, useMemo } from 'react';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { InlineNotice } from '../../../ui/index.ts';
import { parsePolicyStructure } from '../../policy-checks/parsePolicyStructure.ts';
import { ContextNote } from './ContextNote.tsx';
import { PolicyStatementCard } from './PolicyStatementCard.tsx';

/** How the policy in the editor is built. Typing never waits for it. */
export function PolicyValidationSection({ text }: { text: string | undefined }) {
  // Everything below must use `latest` and not `text`, or the notes and the parsed result could
  // belong to different states of the editor.
  const latest = useDeferredValue(text);
  // Stands before the early returns because React needs the same hooks in each render. Unread text
  // is therefore parsed as an empty one, and that result is not shown.
  const structure = useMemo(() => parsePolicyStructure(latest ?? ''), [latest]);
  if (latest === undefined) return <ContextNote>The bucket policy has not been read.</ContextNote>;
  if (!latest.trim())
    return <ContextNote>Start typing or pick a template to see structural feedback.</ContextNote>;
  // An error replaces only the success text: statements that come with it are still drawn.
  const { error, version, id, statements } = structure;
  return (
    <div className="grid gap-2">
      <InlineNotice variant={error ? 'danger' : 'success'} role="status" className="px-2.5 py-1.5">
        {error ?? `Valid policy structure (${pluralizeCount(statements.length, 'statement')}).`}
      </InlineNotice>
      {version && (
        <p className="wrap-anywhere select-text text-muted text-xs">
          Version&nbsp;{visibleName(version)}
          {id && ` · Id\u00a0${visibleName(id)}`}
        </p>
      )}
      {statements.length > 0 && (
        <ol className="grid gap-2">
          {statements.map((statement, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: statements have no names of their own
            <PolicyStatementCard key={index} number={index + 1} statement={statement} />
          ))}
        </ol>
      )}
    </div>
  );
}
