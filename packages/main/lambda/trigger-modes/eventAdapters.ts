import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/*
 * With these a handler for the events of S3 also gets them through EventBridge or from a queue. A function is recognised by
 * their first comment, so that one stays as it is.
 */

/** Stands in a package as index.js, and the handler as app.js. */
export const NODE_EVENT_ADAPTER_SOURCE = read('eventAdapter.cjs');

/** Stands in a package as handler.py, and the handler as app.py. */
export const PYTHON_EVENT_ADAPTER_SOURCE = read('event_adapter.py');

function read(name: string): string {
  return readFileSync(join(import.meta.dirname, name), 'utf8');
}
