const textTypes =
  /^(text\/|application\/(json|xml|x-yaml|yaml|x-sh|javascript|x-www-form-urlencoded|x-pem-file))/i;
/** That of unknown content is none of them: many programs give it to all that they upload. */
const otherTypes = /^(image|video|audio)\//i;

const textEndings = new Set(
  (
    'txt log json jsonl ndjson xml htm html css js mjs cjs ts tsx jsx md markdown csv tsv yaml yml ini toml env cfg conf ' +
    'sql sh bash zsh py rb go rs java kt scala c cc cpp h hpp cs php pem crt key pub gradle tf tfvars hcl makefile ' +
    'gemspec lock sum mod svg'
  ).split(' '),
);

/** Whether an object may be a text, by its name and, once that is known, by its type. */
export function isScannableObject(key: string, contentType = ''): boolean {
  if (textTypes.test(contentType)) return true;
  if (otherTypes.test(contentType)) return false;
  const ending = /\.([a-z0-9]{1,8})$/i.exec(key)?.[1]?.toLowerCase();
  // Files without one are often settings, and so are those with a long one.
  return ending === undefined || textEndings.has(ending);
}
