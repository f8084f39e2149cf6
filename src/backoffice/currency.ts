const codes: Readonly<Record<string, string>> = { '£': 'GBP', $: 'USD', '€': 'EUR' };

/** The currency that a symbol of the back office stands for; nothing for any other text. */
export function currencyCode(symbol: string): string | undefined {
  return isCurrencySymbol(symbol) ? codes[symbol] : undefined;
}

export function isCurrencySymbol(text: string): boolean {
  return Object.hasOwn(codes, text);
}
