/** Whether two answers name the same ETag. Servers differ in the quotes around it. */
export function isSameETag(one: string | null | undefined, other: string | null | undefined): boolean {
  return plain(one) === plain(other);
}

const plain = (eTag: string | null | undefined) => eTag?.replaceAll('"', '') ?? '';
