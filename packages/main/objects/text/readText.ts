/*
 * Fetches an object, checks what its headers tell and decodes its body. readText does all three
 * and is shared with saving, while readObjectText adds what an editor must hand back later: the
 * type to save with, the ETag, and a reason if editing is ruled out. An object that fails the
 * checks is dropped before its body is read.
 */
import type { Readable } from 'node:stream';
import { GetObjectCommand, type GetObjectCommandOutput, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { ObjectText } from '@corvane/bridge/objects/objectText.ts';
import { codedError } from '../../errors/codedError.ts';
import { charsetOf } from '../preview/contentType.ts';
import { streamToBuffer } from '../preview/streamToBuffer.ts';
import { type DecodedText, decodeText } from './decodeText.ts';
import { isExpectedETag } from './textEdit.ts';
import { largestText, tooLarge } from './textLimit.ts';
import { isSavableType, mayBeText, typeToSave } from './textTypes.ts';

/** Reads a small object as text, with what is needed to save it again. */
export async function readObjectText(client: S3Client, address: ObjectAddress): Promise<ObjectText> {
  const { found, text, notEditable } = await readText(client, address);
  const { ETag: eTag = '', ContentLength: size = 0, LastModified, VersionId: versionId } = found;
  // A type such as "text/plain; charset=iso-8859-1" becomes "text/plain; charset=utf-8" here,
  // because edited text goes back in UTF-8.
  const contentType = typeToSave(found.ContentType ?? '', address.key);
  return {
    text: new Blob([text]),
    contentType,
    size,
    eTag,
    lastModified: LastModified?.toISOString() ?? '',
    versionId,
    notEditable: notEditable ?? faultOf({ contentType, eTag }),
  };
}

/** Reads an object as text, unless it is too large or surely none, or no longer the one with the given ETag. */
export async function readText(
  client: S3Client,
  { bucketName, key }: ObjectAddress,
  eTag?: string,
): Promise<DecodedText & { found: GetObjectCommandOutput }> {
  // Without an ETag the condition is left out; with one, S3 answers 412 for a changed object and
  // this throws.
  const found = await client.send(new GetObjectCommand({ Bucket: bucketName, Key: key, IfMatch: eTag }));
  const { ContentLength = 0, ContentType = '', ContentEncoding } = found;
  const body = found.Body as Readable;
  try {
    // Counts the bytes as stored, before a content encoding is undone: 5,242,880 pass, one more
    // fails.
    if (ContentLength > largestText) throw tooLarge();
    if (!mayBeText(ContentType, key)) {
      throw codedError(
        'NotText',
        `File appears to be binary (content-type: ${ContentType.toLowerCase()}). Text diff is only supported for text files.`,
      );
    }
    const bytes = await streamToBuffer(body);
    return { found, ...(await decodeText(bytes, ContentEncoding, charsetOf(ContentType))) };
  } finally {
    // After a failed check the body is still unread and would keep its connection busy.
    body.destroy();
  }
}

function faultOf({ contentType, eTag }: Pick<ObjectText, 'contentType' | 'eTag'>): string | undefined {
  if (!isSavableType(contentType)) {
    return `Objects of the type ${contentType} can be read here, but not edited.`;
  }
  // A missing ETag arrives as '' and fails here, as does a weak one, since W/ does not fit the
  // pattern.
  if (isExpectedETag(eTag)) return undefined;
  return 'The server does not tell the versions of this object apart, so it can be read here, but not edited.';
}
