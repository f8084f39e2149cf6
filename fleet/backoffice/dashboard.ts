/** The fleet's page for drivers, which the app shows in a frame. It asks the app to open the page for payments. */
export function dashboardPage(origin: string): string {
  const request = JSON.stringify(`driver-dashboard-make-payment:${origin}/DriverDashboard/pay`);
  return `<!doctype html><meta name="viewport" content="width=device-width"><title>City Cars</title>
<body style="font:18px sans-serif;padding:1em;background:#fff;color:#111"><h1>Welcome back</h1>
<p>The yard is closed on Friday. Please hand in your receipts by Thursday.</p>
<button style="font:inherit;padding:.8em" onclick='parent.postMessage(${request}, "*")'>Pay your rent</button>`;
}

export const paymentPage = `<!doctype html><meta name="viewport" content="width=device-width"><title>Rent</title>
<body style="font:18px sans-serif;padding:1em"><h1>Your rent is paid</h1>`;
