/*
 * Splits a deletion of many objects into those that may go and those whose named ETag no longer
 * fits. The first are passed to moto in one call, the others become errors, and both results are
 * merged into one answer. Requests without any ETag get undefined.
 */
import { DeleteObjectsCommand, type ObjectIdentifier, type S3Client } from '@aws-sdk/client-s3';
import type { AwsRequest } from '../request.ts';
import { escapeXml, textOf } from '../xml.ts';
import { failedCondition } from './conditions.ts';
import { findObject } from './findObject.ts';

/** Deletes of many objects only those that still have the ETag that is named: moto overlooks that. */
export async function deleteUnchanged(
  request: AwsRequest,
  body: string,
  moto: S3Client,
): Promise<Response | undefined> {
  const { operation, bucket: Bucket } = request;
  if (operation !== 'DeleteObjects' || !body.includes('<ETag>')) return undefined;
  // The lazy match ends at the nearest closing element; a greedy one would take all objects as
  // one.
  const named = [...body.matchAll(/<Object>(.*?)<\/Object>/gs)].map(([, object = '']) => ({
    Key: textOf(object, 'Key') ?? '',
    VersionId: textOf(object, 'VersionId'),
    ETag: textOf(object, 'ETag'),
  }));
  const refused = new Map<string, string>();
  for (const { Key, VersionId, ETag } of named) {
    // Objects without an ETag are deleted unconditionally, like in a plain request.
    if (!ETag) continue;
    const found = await findObject(moto, { bucket: Bucket, key: Key }, VersionId);
    if (!found) refused.set(Key, 'NoSuchKey');
    else if (failedCondition(found, { 'if-match': ETag }, 'if-')) refused.set(Key, 'PreconditionFailed');
  }
  // The ETag is taken off here, so moto gets only key and version.
  const Objects: ObjectIdentifier[] = named.flatMap(({ ETag: _, ...object }) =>
    refused.has(object.Key) ? [] : object,
  );
  // When every object was refused, moto is not called, and the empty object lets both defaults
  // apply.
  const { Deleted = [], Errors = [] } =
    Objects.length > 0 ? await moto.send(new DeleteObjectsCommand({ Bucket, Delete: { Objects } })) : {};
  const errors = [...Errors, ...Array.from(refused, ([Key, Code]) => ({ Key, Code, Message: Code }))];
  // Quiet hides only the successes; errors are told in any case.
  const isQuiet = textOf(body, 'Quiet') === 'true';
  const xml = [
    ...(isQuiet ? [] : Deleted.map((deleted) => element('Deleted', deleted))),
    ...errors.map((error) => element('Error', error)),
  ];
  return new Response(`<DeleteResult>${xml.join('')}</DeleteResult>`, {
    headers: { 'content-type': 'application/xml' },
  });
}

function element(name: string, fields: object): string {
  const parts = Object.entries(fields).map(
    ([field, value]) => `<${field}>${escapeXml(String(value))}</${field}>`,
  );
  return `<${name}>${parts.join('')}</${name}>`;
}
