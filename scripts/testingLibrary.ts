import { configure } from "@testing-library/react/pure";

export * from "@testing-library/react/pure";

// Stands in for the library in tests, so that each of them has the same patience as in patientWaits.ts.
configure({ asyncUtilTimeout: 15_000 });
