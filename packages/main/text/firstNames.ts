import { visibleName } from '@corvane/bridge/visibleText.ts';
import { inThousands } from './inThousands.ts';

const mostNames = 5;

/** The first of some names for a message box, a line each, and how many more there are. */
export function firstNames(names: ReadonlySet<string>): string {
  const lines = [...names.values().take(mostNames)].map(visibleName);
  const more = names.size - lines.length;
  if (more > 0) lines.push(`and ${inThousands(more)} more`);
  return lines.join('\n');
}
