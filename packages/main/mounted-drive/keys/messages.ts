/*
 * Types what the broker and the key server thread tell each other; the kind tells the messages of
 * each direction apart.
 */
import type { DriveKeys } from '../../connections/index.ts';

export type ToKeyServer =
  | { kind: 'lease'; token: string; identity: string; label: string }
  | { kind: 'release'; token: string }
  /** Without keys, those before stay. */
  | { kind: 'keys'; identity: string; keys: DriveKeys | null; error: string | null };

export type FromKeyServer =
  { kind: 'listening'; port: number } | { kind: 'served'; token: string; error: string | null };
