import { keepOnDevice } from '../../web-storage/deviceStorage.ts';

/** The version that the first run of a new installation had, and when that was. */
export interface FirstRunBuild {
  version: string;
  /** In milliseconds since 1970. */
  at: number;
}

const key = 'mirelo:first-run-build';

/** The record, unless none is there or it cannot be read. */
export function readFirstRunBuild(): FirstRunBuild | undefined {
  try {
    const { version, at } = Object(JSON.parse(localStorage.getItem(key) ?? 'null')) as Partial<FirstRunBuild>;
    return typeof version === 'string' && Number.isFinite(at) ? { version, at: at! } : undefined;
  } catch {
    return undefined;
  }
}

/** Keeps the record on this device, if it has room. */
export function writeFirstRunBuild(build: FirstRunBuild): void {
  keepOnDevice(key, JSON.stringify(build));
}
