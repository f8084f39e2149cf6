/** When a session token ends, in epoch milliseconds; null when it does not say so. */
export function tokenExpiry(jwt: string | null): number | null {
  try {
    const [, payload = ''] = (jwt ?? '').split('.');
    const { exp } = JSON.parse(atob(payload.replaceAll('-', '+').replaceAll('_', '/'))) as { exp?: unknown };
    return typeof exp === 'number' ? exp * 1000 : null;
  } catch {
    return null;
  }
}
