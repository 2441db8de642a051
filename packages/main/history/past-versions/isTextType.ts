/** Types of no meaning: the content has to tell. */
const unknownTypes = ['', 'application/octet-stream', 'binary/octet-stream'];

const textTypes =
  /^text\/|^application\/(json|ld\+json|x-ndjson|xml|xhtml\+xml|javascript|x-javascript|ecmascript|typescript|x-yaml|yaml|toml|x-sh|sql|graphql|csv|x-www-form-urlencoded)(\W|$)|\+(json|xml)(\W|$)/;

/** Whether content of a type can be a text. */
export function isTextType(contentType: string): boolean {
  const type = contentType.split(';')[0]!.trim().toLowerCase();
  return unknownTypes.includes(type) || textTypes.test(type);
}
