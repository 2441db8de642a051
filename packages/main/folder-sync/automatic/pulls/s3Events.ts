import { sep } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isText } from '../../../requests/inputs.ts';
import { fieldsOf } from '../../../requests/isRecord.ts';
import { canonicalizeS3Prefix } from '../../store/canonicalizeS3Prefix.ts';

/** Something has happened to an object. */
export interface S3Event {
  bucket: string;
  key: string;
  eventName: string;
}

/** The events that a message of a bucket brings, also by way of a topic. Nothing when it is another kind of message. */
export function parseS3EventMessage(body = ''): S3Event[] {
  const { Message } = parseRecord(body);
  const { Event, Records } = parseRecord(isText(Message) ? Message : body);
  if (Event === 's3:TestEvent' || !Array.isArray(Records)) return [];
  return Records.flatMap((record) => readEvent(record) ?? []);
}

/** The paths in a profile's folder that events are about, each once. */
export function pathsForS3Events(
  { bucketName, s3Prefix }: Pick<FolderSyncProfile, 'bucketName' | 's3Prefix'>,
  events: S3Event[],
): string[] {
  const prefix = canonicalizeS3Prefix(s3Prefix);
  if (prefix === null) return [];
  const scope = prefix && `${prefix}/`;
  const paths = events
    .filter(({ bucket, key }) => bucket === bucketName && key.startsWith(scope) && key !== scope)
    .map(({ key }) => key.slice(scope.length).replaceAll(sep, '/'));
  // Files have one spelling of an accented letter; an object may have another, under which it has to be looked for.
  return [...new Set(paths.flatMap((path) => [path.normalize('NFC'), path]))];
}

function readEvent(record: unknown): S3Event | undefined {
  const { eventName, s3 } = fieldsOf(record);
  const { bucket, object } = fieldsOf(s3);
  const { name } = fieldsOf(bucket);
  const { key } = fieldsOf(object);
  if (!isText(eventName) || !isText(name) || !isText(key)) return undefined;
  try {
    return { bucket: name, key: decodeURIComponent(key.replaceAll('+', ' ')), eventName };
  } catch {
    return undefined;
  }
}

function parseRecord(text: string): Record<string, unknown> {
  try {
    return fieldsOf(JSON.parse(text));
  } catch {
    return {};
  }
}
