import { type UseCaseId, useCaseIds } from './catalogEntry.ts';

/** What the window remembers of how much it shows. */
export interface InterfaceModeRecord {
  mode: 'essentials' | 'everything';
  /** What the user works with. */
  useCases: readonly UseCaseId[];
  /** Revealed one by one, beside the use cases. */
  alwaysShow: readonly UseCaseId[];
  firstRunComplete: boolean;
  origin: 'new-install' | 'upgrade';
}

/** Lays a stored record over the current one. What is missing or not valid in it stays as it is. */
export function mergeStoredInterfaceMode(stored: unknown, current: InterfaceModeRecord): InterfaceModeRecord {
  const { mode, useCases, alwaysShow, firstRunComplete, origin } = Object(stored) as Record<string, unknown>;
  return {
    mode: oneOf(['essentials', 'everything'], mode) ?? current.mode,
    useCases: knownUseCases(useCases) ?? current.useCases,
    alwaysShow: knownUseCases(alwaysShow) ?? current.alwaysShow,
    firstRunComplete: typeof firstRunComplete === 'boolean' ? firstRunComplete : current.firstRunComplete,
    origin: oneOf(['new-install', 'upgrade'], origin) ?? current.origin,
  };
}

function oneOf<const Value>(values: readonly Value[], stored: unknown): Value | undefined {
  return values.find((value) => value === stored);
}

function knownUseCases(stored: unknown): UseCaseId[] | undefined {
  if (!Array.isArray(stored)) return undefined;
  const known = stored.map((id) => oneOf(useCaseIds, id)).filter((id) => id !== undefined);
  return [...new Set(known)];
}
