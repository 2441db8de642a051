/** An event whose default action a listener may hold back. */
export interface PreventableEvent {
  readonly defaultPrevented: boolean;
  preventDefault(): void;
}

/**
 * Tells listeners something that must take its course whatever they do. What one of them throws is uncaught, as it
 * would be elsewhere, but only once this is over.
 */
export function tellSafely(tell: () => void): void {
  try {
    tell();
  } catch (error) {
    queueMicrotask(() => {
      throw error;
    });
  }
}

/** Makes a fresh event to hand to the listeners of one notice. */
export function preventableEvent(): PreventableEvent {
  let prevented = false;
  return {
    get defaultPrevented() {
      return prevented;
    },
    preventDefault() {
      prevented = true;
    },
  };
}
