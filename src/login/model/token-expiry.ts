/** What a session token says of itself; null when it cannot be read. */
export function tokenClaims(jwt: string | null): { readonly exp?: unknown } | null {
  try {
    const [, payload = ''] = (jwt ?? '').split('.');
    return JSON.parse(atob(payload.replaceAll('-', '+').replaceAll('_', '/'))) as { exp?: unknown } | null;
  } catch {
    return null;
  }
}

/** When a session token ends, in epoch milliseconds; null when it does not say so. */
export function tokenExpiry(jwt: string | null): number | null {
  const exp = tokenClaims(jwt)?.exp;
  return typeof exp === 'number' ? exp * 1000 : null;
}
