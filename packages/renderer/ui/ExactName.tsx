import { blankLook } from './ItemName.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { splitName } from './splitName.ts';

/** A key or a part of it, whole and exactly as it is, on as many lines as it needs. */
export function ExactName({ name, className }: { name: string; className?: string }) {
  const { leading, start, end, trailing } = splitName(name);
  return (
    <span className={mergeClassNames('select-text whitespace-pre-wrap font-mono text-code', className)}>
      {leading && <span className={blankLook}>{leading}</span>}
      {start + end}
      {trailing && <span className={blankLook}>{trailing}</span>}
    </span>
  );
}
