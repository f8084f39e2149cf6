/** Some services refuse a driver without a result code, by a mark in an otherwise empty reply. */
export function accessRefusal(reply: object): Error | undefined {
  return (reply as { access?: unknown }).access ? new Error('Access Error') : undefined;
}
