/*
 * Offers the three ways in which a new profile can start, as a controlled group of cards that
 * holds no choice itself.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { RadioGroup, RadioGroupOption } from '../../ui/index.ts';

type Mode = NonNullable<FolderSyncProfile['initialSyncMode']>;

/**
 * Typed as a Record, so a mode added to the profile type does not compile until it has texts here.
 * The keys are also the option values, in this order, which is why the cast of the picked value to
 * Mode holds.
 */
const modes: Record<Mode, { title: string; description: string }> = {
  push: { title: 'Push local', description: 'Preview local files, then upload.' },
  pull: { title: 'Pull S3', description: 'Seed this folder from the remote prefix.' },
  merge: { title: 'Safe merge', description: 'Pull first, preserve conflicts, then preview uploads.' },
};

/** What a new profile begins with. */
export function FirstRunChoice({ mode, onChange }: { mode: Mode; onChange: (mode: Mode) => void }) {
  return (
    <div className="grid gap-1.5">
      <span className="font-medium">First-run reconciliation</span>
      <RadioGroup
        aria-label="First-run reconciliation"
        value={mode}
        onValueChange={(next) => onChange(next as Mode)}
        className="gap-2 sm:grid-cols-3"
      >
        {Object.entries(modes).map(([value, texts]) => (
          <RadioGroupOption key={value} card value={value} {...texts} />
        ))}
      </RadioGroup>
    </div>
  );
}
