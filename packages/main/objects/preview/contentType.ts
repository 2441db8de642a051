import mime from 'mime';

/** What servers call content of which nothing is known. */
const unknownTypes = ['application/octet-stream', 'binary/octet-stream'];

/** An object's type: as it was stored, or else by the ending of its name. */
export function mimeOf(contentType: string | undefined, key: string): string | undefined {
  const stated = contentType?.split(';')[0]?.trim() || undefined;
  if (stated && !unknownTypes.includes(stated.toLowerCase())) return stated;
  // Without a folder before it, a name without an ending would be taken for one.
  return mime.getType(`/${key}`) ?? stated;
}

/** The encoding that an object's type names. */
export function charsetOf(contentType = ''): string | undefined {
  return /;\s*charset\s*=\s*"?([\w.:-]+)/i.exec(contentType)?.[1];
}

/** Whether the window can show content of a type. */
export function isPreviewable(type: string | undefined): type is string {
  return type !== undefined && /^(text|image|video|audio)\/[\w!#$&^.+-]+$/i.test(type);
}
