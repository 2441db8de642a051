import type { ContentHeaders } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import type { ContentDescription } from '../s3/copying/copyTask.ts';
import type { ObjectHead } from '../s3/findObject.ts';

/** The headers that an object is served with, as the window knows them. */
export function contentHeadersOf(found: ObjectHead): ContentHeaders {
  return {
    contentType: found.ContentType,
    contentDisposition: found.ContentDisposition,
    contentEncoding: found.ContentEncoding,
    contentLanguage: found.ContentLanguage,
    cacheControl: found.CacheControl,
  };
}

/** The headers that an object is served with, as S3 takes them. */
export function rewrittenHeaders(headers: ContentHeaders): ContentDescription {
  return {
    ContentType: headers.contentType,
    ContentDisposition: headers.contentDisposition,
    ContentEncoding: headers.contentEncoding,
    ContentLanguage: headers.contentLanguage,
    CacheControl: headers.cacheControl,
  };
}
