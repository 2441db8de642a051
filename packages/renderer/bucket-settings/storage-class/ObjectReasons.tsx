import { visibleText } from '@corvane/bridge/visibleText.ts';
import type { ReactNode } from 'react';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { ExactName, InlineNotice } from '../../ui/index.ts';

/** More rows than anybody reads would hold up the window. */
const mostRows = 1000;

interface Props {
  title: string;
  objects: readonly { key: string; reason: string }[];
  /** What can be done about it. */
  children?: ReactNode;
}

/** Names objects with what there is to say of each. */
export function ObjectReasons({ title, objects, children }: Props) {
  const others = objects.length - mostRows;
  return (
    <InlineNotice variant="warning" title={title}>
      {children}
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys */}
      <ul tabIndex={0} aria-label={title} className="mt-2 grid max-h-48 gap-1 overflow-y-auto text-xs">
        {objects.slice(0, mostRows).map(({ key, reason }) => (
          <li key={key}>
            <ExactName name={key} /> — {visibleText(reason)}
          </li>
        ))}
      </ul>
      {others > 0 && <p className="mt-1">…and {pluralizeCount(others, 'more object')}</p>}
    </InlineNotice>
  );
}
