import { generalWarnings } from '@corvane/bridge/cross-profile/preflight.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';

interface Props {
  texts: readonly string[];
  /** How many of them are shown, from the latest on. */
  most?: number;
}

const general = Object.values(generalWarnings);

/** What went otherwise than one would think, a line each. */
export function Warnings({ texts, most = texts.length }: Props) {
  const own = texts.filter((text) => !general.includes(text));
  return own.slice(Math.max(0, own.length - most)).map((text) => (
    <p key={text} className="wrap-anywhere select-text text-warning text-xs">
      {visibleText(text)}
    </p>
  ));
}
