const storageKey = 'mirelo.lambdaWorkbench.testEvents.v1';
const MAX_SAVED_TEST_EVENTS = 25;
/** In characters, of all functions. */
const longestEvents = 500_000;

/** An event that the user tries a function with again and again. */
export interface SavedTestEvent {
  name: string;
  /** As the user has written it. */
  payload: string;
  savedAt: string;
}

/** The events that were saved for a function, newest first. What cannot be read counts as none. */
export function loadTestEvents(storage: Pick<Storage, 'getItem'>, functionName: string): SavedTestEvent[] {
  try {
    const saved = readAll(storage)[functionName];
    return Array.isArray(saved) ? saved.filter(isTestEvent) : [];
  } catch {
    return [];
  }
}

/** Saves the events of a function in place of those before, and answers whether it could: the storage may be unreadable or full. */
export function saveTestEvents(
  storage: Pick<Storage, 'getItem' | 'setItem'>,
  functionName: string,
  events: readonly SavedTestEvent[],
): boolean {
  try {
    const kept = events.slice(0, MAX_SAVED_TEST_EVENTS);
    const text = JSON.stringify({ ...readAll(storage), [functionName]: kept });
    if (text.length > longestEvents) return false;
    storage.setItem(storageKey, text);
    return true;
  } catch {
    return false;
  }
}

function readAll(storage: Pick<Storage, 'getItem'>): Record<string, unknown> {
  return Object(JSON.parse(storage.getItem(storageKey) ?? '{}'));
}

function isTestEvent(event: unknown): event is SavedTestEvent {
  const { name, payload } = Object(event) as Partial<SavedTestEvent>;
  return typeof name === 'string' && typeof payload === 'string';
}
