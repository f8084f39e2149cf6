/** The text of a time that is left, in whole minutes: "1 Hr 30 Min". */
export function timeLeft(minutes: number): { readonly key: string; readonly params: object } {
  const params = { hours: Math.floor(minutes / 60), mins: minutes % 60 };
  return { key: !params.hours ? 'sinBin.mins' : params.mins ? 'sinBin.hoursMins' : 'sinBin.hours', params };
}
