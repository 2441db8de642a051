import type { Protocol } from 'devtools-protocol';

/**
 * One document in a page's frame, compared by identity: a reload or a navigation makes a new one, and the one
 * before it is detached.
 */
export interface Frame {
  readonly parent: Frame | null;
  readonly detached: boolean;
}

interface Entry {
  parent: Frame | null;
  detached: boolean;
  contextId: number;
}

/** Follows a page's frames by the browser's notices about their scripts' contexts. */
export class Frames {
  readonly #mainFrameId: string;
  readonly #parentIds = new Map<string, string>();
  readonly #byContext = new Map<number, Entry>();
  readonly #current = new Map<string, Entry>();

  constructor(mainFrameId: string) {
    this.#mainFrameId = mainFrameId;
  }

  /** The frame of the page's current document. */
  get main(): Frame | null {
    return this.#current.get(this.#mainFrameId) ?? null;
  }

  /** The context in which the scripts of the page's current document run. */
  get mainContextId(): number | undefined {
    return this.#current.get(this.#mainFrameId)?.contextId;
  }

  /** The frame whose scripts run in a context, or null for a context that no frame's page owns. */
  ofContext(contextId: number): Frame | null {
    return this.#byContext.get(contextId) ?? null;
  }

  attached({ frameId, parentFrameId }: Protocol.Page.FrameAttachedEvent): void {
    this.#parentIds.set(frameId, parentFrameId);
  }

  removed({ frameId }: Protocol.Page.FrameDetachedEvent): void {
    this.#leave(frameId);
    this.#parentIds.delete(frameId);
  }

  contextCreated({ context }: Protocol.Runtime.ExecutionContextCreatedEvent): void {
    const { frameId, isDefault } = context.auxData as { frameId?: string; isDefault?: boolean };
    if (!frameId || !isDefault) return;
    this.#leave(frameId);
    const parentId = this.#parentIds.get(frameId);
    const parent = (parentId && this.#current.get(parentId)) || null;
    const frame: Entry = { parent, detached: false, contextId: context.id };
    this.#current.set(frameId, frame);
    this.#byContext.set(context.id, frame);
  }

  contextDestroyed({ executionContextId }: Protocol.Runtime.ExecutionContextDestroyedEvent): void {
    const frame = this.#byContext.get(executionContextId);
    if (frame) frame.detached = true;
    this.#byContext.delete(executionContextId);
  }

  /** Every document is gone, as when the page's process has ended. */
  cleared(): void {
    for (const frame of this.#current.values()) frame.detached = true;
    this.#current.clear();
    this.#byContext.clear();
  }

  #leave(frameId: string): void {
    const frame = this.#current.get(frameId);
    if (frame) frame.detached = true;
    this.#current.delete(frameId);
  }
}
