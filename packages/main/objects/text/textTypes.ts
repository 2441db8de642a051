import { charsetOf, mimeOf } from '../preview/contentType.ts';

const savable = /^(text\/|application\/(json|xml|javascript|x-yaml|yaml|toml|x-sh|sql|graphql|xhtml))/i;
const form = /^application\/x-www-form-urlencoded/i;
const textNames =
  /\.(txt|md|csv|tsv|json|jsonl|ndjson|xml|yaml|yml|html|htm|css|js|ts|jsx|tsx|py|rb|sh|sql|log|ini|cfg|conf|toml|env|gitignore)$/i;

/** Whether text can be saved with a content type. */
export function isSavableType(contentType: string): boolean {
  return savable.test(contentType);
}

/** Whether an object may be a text, as its type and its name say. */
export function mayBeText(contentType: string, key: string): boolean {
  return (
    isUntyped(contentType) || isSavableType(contentType) || form.test(contentType) || textNames.test(key)
  );
}

/** The type to save the text of an object with, which is then in UTF-8. An untyped one gets that of its name. */
export function typeToSave(contentType: string, key: string): string {
  if (isUntyped(contentType)) {
    const named = mimeOf(undefined, key) ?? '';
    return isSavableType(named) ? named : 'text/plain; charset=utf-8';
  }
  const charset = charsetOf(contentType);
  if (!charset || /^utf-?8$/i.test(charset)) return contentType;
  return contentType.replace(/(;\s*charset\s*=\s*)("[^"]*"|[^;]*)/i, '$1utf-8');
}

function isUntyped(contentType: string): boolean {
  return !contentType || /octet-stream/i.test(contentType);
}
