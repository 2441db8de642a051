const textName = /\.(txt|md|csv|tsv|jsonl?|xml|ya?ml|html|css|js|ts|py|rb|sh|sql|log|ini|cfg|conf|toml)$/i;

/** Whether the editor is offered for an object. Whether it can be edited shows once it is read. */
export function isEditableText(key: string, mime = ''): boolean {
  return mime.startsWith('text/') || textName.test(key);
}
