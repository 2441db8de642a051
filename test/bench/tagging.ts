/*
 * Reads, replaces and removes the tags of an object, which are kept as the XML text between the
 * `TagSet` tags and given back unchanged.
 */
import { bucketToChange, type Call, type Operations, objectOf } from './call.ts';
import { isKept } from './content.ts';
import { notImplemented } from './s3Error.ts';

/** The tags of objects. */
export const taggingOperations: Operations = {
  GetObjectTagging: (call) => ({ body: `<Tagging><TagSet>${objectOf(call).tags}</TagSet></Tagging>` }),
  PutObjectTagging(call) {
    if (!isKept(call.body)) throw notImplemented('tags whose text was only counted');
    // The `s` flag lets the tags span several lines. Without a `TagSet` pair the object ends up
    // with no tags.
    const [, tags = ''] = /<TagSet>(.*)<\/TagSet>/s.exec(call.body.toString()) ?? [];
    replaceTags(call, tags);
    return {};
  },
  DeleteObjectTagging(call) {
    replaceTags(call, '');
    return { status: 204 };
  },
};

function replaceTags(call: Call, tags: string): void {
  // Puts the object again under its key with all else as it was; the old tags are replaced, not
  // merged.
  bucketToChange(call).put(call.key, { ...objectOf(call), tags });
}
