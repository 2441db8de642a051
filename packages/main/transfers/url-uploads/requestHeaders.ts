/** The headers of a request, by names in any letter case. */
export type RequestHeaders = Readonly<Record<string, string>>;

export function hasHeader(headers: RequestHeaders, name: string): boolean {
  return Object.keys(headers).some((given) => given.toLowerCase() === name.toLowerCase());
}

/** The headers whose name, in lower case, passes the test. */
export function filterHeaders(headers: RequestHeaders, isKept: (name: string) => boolean): RequestHeaders {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => isKept(name.toLowerCase())));
}
