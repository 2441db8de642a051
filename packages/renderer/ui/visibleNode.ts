import { visibleText } from '@corvane/bridge/visibleText.ts';
import { Children, type ReactNode } from 'react';

/** What a component of the kit is given to say, with the texts in it as `visibleText` shows them. */
export function visibleNode(node: ReactNode): ReactNode {
  if (typeof node === 'string') return visibleText(node);
  return Array.isArray(node) ? Children.map(node, visibleNode) : node;
}
