/*
 * Draws the legend below the results, each entry through one small helper. It handles no keys
 * itself, so it has to be kept in step with the search field and the ranking.
 */
import type { ReactNode } from 'react';
import { KeyHint } from '../../ui/index.ts';
import { shortcutLabel } from '../../window/index.ts';

/** Says under the list which keys work in the palette. */
export function PaletteKeys() {
  // The prefixes and the shortcut are left out on narrow screens, where only the first three
  // entries fit.
  return (
    <div className="flex items-center gap-4 border-line border-t px-4 py-2 text-2xs text-muted">
      <Keys caption="navigate">
        <KeyHint>↑</KeyHint>
        <KeyHint>↓</KeyHint>
      </Keys>
      <Keys caption="run">
        <KeyHint>↵</KeyHint>
      </Keys>
      <Keys caption="docs">
        <KeyHint>⇧↵</KeyHint>
      </Keys>
      <div className="ml-auto hidden items-center gap-4 sm:flex">
        <Keys caption="commands">
          <KeyHint>&gt;</KeyHint>
        </Keys>
        <Keys caption="buckets">
          <KeyHint>#</KeyHint>
        </Keys>
        <Keys caption="docs">
          <KeyHint>?</KeyHint>
        </Keys>
        <KeyHint>{shortcutLabel('⌘K')}</KeyHint>
      </div>
    </div>
  );
}

/**
 * Captions may repeat: "docs" stands for both Shift+Enter and the "?" prefix.
 */
function Keys({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <span className="flex items-center gap-1">
      {children}
      <span className="ml-0.5">{caption}</span>
    </span>
  );
}
