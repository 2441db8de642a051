import { visibleText } from '@corvane/bridge/visibleText.ts';

/** What went otherwise than one would think, a line each. */
export function Warnings({ texts }: { texts: readonly string[] }) {
  return texts.map((text) => (
    <p key={text} className="wrap-anywhere select-text text-warning text-xs">
      {visibleText(text)}
    </p>
  ));
}
