import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { Fragment } from 'react';
import { isRecord } from '../../../answers/isRecord.ts';
import { mergeClassNames } from '../../../ui/index.ts';

/** What was stored beside a vector; it scrolls beyond the height that the class name gives. */
export function Metadata({ metadata, className }: { metadata: unknown; className?: string }) {
  const fields = fieldsOf(metadata);
  if (fields.length === 0) return null;
  return (
    <dl
      tabIndex={0}
      className={mergeClassNames(
        'grid select-text grid-cols-[minmax(0,auto)_minmax(0,1fr)] gap-x-3 gap-y-1 overflow-auto rounded-sm text-xs',
        className,
      )}
    >
      {fields.map(([name, value]) => (
        <Fragment key={name}>
          <dt className="wrap-anywhere text-muted">{visibleName(name)}</dt>
          <dd className="wrap-anywhere whitespace-pre-wrap">{visibleText(value)}</dd>
        </Fragment>
      ))}
    </dl>
  );
}

/** The part of a file that a knowledge base of Bedrock has stored, beside much that only it reads. */
export function passageOf(metadata: unknown): string | undefined {
  const text = isRecord(metadata) && metadata.AMAZON_BEDROCK_TEXT;
  return typeof text === 'string' ? text : undefined;
}

/** The same on one line, for a list. */
export function metadataLine(metadata: unknown): string {
  const passage = passageOf(metadata);
  if (passage !== undefined) return visibleName(passage.slice(0, 300).replace(/\s+/g, ' '));
  // Nobody reads more of it there, and it can be a whole page of a book.
  return visibleName(
    fieldsOf(metadata)
      .map(([name, value]) => `${name}: ${value.slice(0, 100)}`)
      .join(' · ')
      .slice(0, 300),
  );
}

function fieldsOf(metadata: unknown): [name: string, value: string][] {
  if (!isRecord(metadata)) return [];
  return Object.entries(metadata).map(([name, value]) => [
    name,
    typeof value === 'string' ? value : JSON.stringify(value),
  ]);
}
