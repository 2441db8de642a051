import { visibleText } from '@corvane/bridge/visibleText.ts';
import { isRecord } from '../../../answers/isRecord.ts';
import { mergeClassNames } from '../../../ui/index.ts';

/** What was stored beside a vector, as JSON; it scrolls beyond the height that the class name gives. */
export function Metadata({ metadata, className }: { metadata: unknown; className?: string }) {
  if (metadata === undefined || (isRecord(metadata) && Object.keys(metadata).length === 0)) return null;
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys
      tabIndex={0}
      aria-label="Metadata"
      className={mergeClassNames(
        'wrap-anywhere select-text overflow-auto whitespace-pre-wrap rounded-md bg-canvas px-2.5 py-1.5 font-mono text-code text-muted',
        className,
      )}
    >
      {visibleText(JSON.stringify(metadata, null, 2))}
    </pre>
  );
}
