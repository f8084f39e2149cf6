/** The test files of a run share a page: nobody may meet there what an earlier test has left open. */
afterEach(() => document.body.replaceChildren());
