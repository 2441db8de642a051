import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ItemName, mergeClassNames } from '../../ui/index.ts';

const lastName = /[^/\\]+[/\\]?$/;

/** One line that ends in a path. When it is too long, the folders give way before the name at its end does. */
export function PathLine({ text, className }: { text: string; className?: string }) {
  const cut = Math.max(0, text.search(lastName));
  return (
    <p title={visibleName(text)} className={mergeClassNames('flex', className)}>
      <span className="min-w-0 shrink-9999 overflow-hidden text-ellipsis whitespace-pre">
        {visibleName(text.slice(0, cut))}
      </span>
      <span className="min-w-0 max-w-3/4">
        <ItemName name={text.slice(cut)} />
      </span>
    </p>
  );
}
