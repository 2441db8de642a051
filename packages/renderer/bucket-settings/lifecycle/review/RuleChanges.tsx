import type { LifecycleDiffLine } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { mergeClassNames } from '../../../ui/index.ts';

/** How many lines that stay are shown around those that change. */
const context = 2;

const looks = {
  same: { Line: 'span', mark: ' ', colours: 'text-muted' },
  remove: { Line: 'del', mark: '−', colours: 'bg-danger-surface text-danger' },
  add: { Line: 'ins', mark: '+', colours: 'bg-success-surface text-success' },
} as const;

interface Props {
  lines: readonly LifecycleDiffLine[];
  className?: string;
}

/** What a change takes from the rules and adds to them, line by line. */
export function RuleChanges({ lines, className }: Props) {
  const isChange = ({ type }: LifecycleDiffLine) => type !== 'same';
  if (!lines.some(isChange)) return <p className="text-muted">The rules stay as they are.</p>;
  const isShown = (index: number) =>
    lines.slice(Math.max(0, index - context), index + context + 1).some(isChange);
  const shown = lines.flatMap((line, index): LifecycleDiffLine[] => {
    if (isShown(index)) return [line];
    return isShown(index + 1) || index === lines.length - 1 ? [{ type: 'same', text: '⋯' }] : [];
  });
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by the keys
      tabIndex={0}
      className={mergeClassNames(
        'max-h-48 select-text overflow-auto rounded-md border border-line bg-canvas py-2 font-mono text-code',
        className,
      )}
    >
      {shown.map(({ type, text }, index) => {
        const { Line, mark, colours } = looks[type];
        return (
          <Line
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change
            key={index}
            className={mergeClassNames('wrap-anywhere block whitespace-pre-wrap px-3 no-underline', colours)}
          >
            {mark} {visibleText(text)}
          </Line>
        );
      })}
    </pre>
  );
}
