/* Stands in for the card processor's script: its fields stay in the page, and any card goes; one in 0119 slowly. */
window.Stripe = Object.assign(
  () => {
    const hints = { cardNumber: '1234 1234 1234 1234', cardExpiry: 'MM / YY', cardCvc: 'CVC' };
    // Shared by the fields of one instance and keyed by field type; `createPaymentMethod` reads
    // the card from here.
    const values = {};
    const create = (type) => {
      const field = document.createElement('input');
      Object.assign(field, { placeholder: hints[type], inputMode: 'numeric', ariaLabel: type });
      field.style.cssText = 'width:100%;border:0;outline:0;background:none;color:inherit;font:inherit';
      // Keeps digits alone, so `12 / 30` is stored as `1230`. This listener is added before any
      // from `on`, so a `change` handler runs with the value already stored.
      field.addEventListener('input', () => (values[type] = field.value.replace(/\D/g, '')));
      return {
        mount: (place) => place.append(field),
        on: (event, tell) => field.addEventListener('input', () => event === 'change' && tell({})),
        destroy: () => field.remove(),
      };
    };
    return {
      elements: () => ({ create }),
      createPaymentMethod: async () => {
        const { cardNumber = '', cardExpiry = '' } = values;
        // An incomplete card is returned as an `error`, not thrown. The security code is not
        // looked at.
        if (cardNumber.length < 14 || cardExpiry.length !== 4) {
          return { error: { message: 'Your card number is incomplete.' } };
        }
        if (cardNumber.endsWith('0119')) {
          await new Promise((resolve) => setTimeout(resolve, 5000));
        }
        // The expiry is split by position: `1230` becomes month 12 and year 2030.
        const card = {
          last4: cardNumber.slice(-4),
          exp_month: Number(cardExpiry.slice(0, 2)),
          exp_year: 2000 + Number(cardExpiry.slice(2)),
        };
        return { paymentMethod: { id: `pm_demo_${card.last4}`, card } };
      },
    };
  },
  { version: 'endive' },
);
