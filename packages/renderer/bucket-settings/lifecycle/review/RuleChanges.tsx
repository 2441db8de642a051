import type { LifecycleDiffLine } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { mergeClassNames } from '../../../ui/index.ts';

const looks = {
  same: { Line: 'span', mark: ' ', colours: 'text-muted' },
  remove: { Line: 'del', mark: '−', colours: 'bg-danger-surface text-danger' },
  add: { Line: 'ins', mark: '+', colours: 'bg-success-surface text-success' },
} as const;

/** What a change takes from the rules and adds to them, line by line. */
export function RuleChanges({ lines }: { lines: readonly LifecycleDiffLine[] }) {
  if (!lines.some(({ type }) => type !== 'same'))
    return <p className="text-muted">The rules stay as they are.</p>;
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by the keys
      tabIndex={0}
      className="max-h-64 select-text overflow-auto rounded-md border border-line bg-canvas py-2 font-mono text-code"
    >
      {lines.map(({ type, text }, index) => {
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
