/** How a profile is guarded against changes. */
export interface ProfileGuard {
  readOnly: boolean;
  /** The user turned read-only on; older versions also stored it by themselves for profiles named as production. */
  explicit?: boolean;
  /** Changes are let through until this moment, in milliseconds since 1970. */
  unlockedUntil?: number;
}

/** Whether changes are refused at the given time. */
export function isReadOnlyGuard(answer: { guard?: ProfileGuard } | undefined, now = Date.now()): boolean {
  if (!answer?.guard) return false;
  const { readOnly, unlockedUntil = 0 } = answer.guard;
  return readOnly && !(unlockedUntil > now);
}
