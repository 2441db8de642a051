/*
 * Turns the content of a review into plain text for a message box. Facts, a warning about hidden
 * characters if there are any, the source and the footnote become paragraphs of one detail text.
 * Hidden characters show up as their code points in brackets.
 */
import type { MessageBoxOptions } from '@corvane/shell';
import type { ExecutionReviewContent, Fact } from './executionReview.ts';
import { countHiddenCharacters, hiddenCharacterWarning, showHiddenCharacters } from './hiddenCharacters.ts';

/** The same review for a message box. Its first button, which Escape presses too, says no. */
export function describeForMessageBox({
  title,
  summary,
  facts,
  source,
  footnote,
  approveLabel,
}: ExecutionReviewContent): MessageBoxOptions {
  const hidden = countHiddenCharacters(source);
  return {
    type: 'warning',
    title,
    message: summary,
    detail: [
      ...facts.map((group) => {
        // A group with a list gets blank lines between its facts, as otherwise the next label
        // would stick to the last item.
        const hasLists = group.some(({ value }) => Array.isArray(value));
        return group.map(writeFact).join(hasLists ? '\n\n' : '\n');
      }),
      ...(hidden ? [hiddenCharacterWarning(hidden)] : []),
      showHiddenCharacters(source, (codePoint) => `[${codePoint}]`),
      footnote,
    ].join('\n\n'),
    buttons: ['Cancel', approveLabel],
    defaultId: 0,
    cancelId: 0,
  };
}

function writeFact({ label, value }: Fact): string {
  return typeof value === 'string'
    ? `${label}: ${value}`
    : [`${label}:`, ...value.map((each) => `- ${each}`)].join('\n');
}
