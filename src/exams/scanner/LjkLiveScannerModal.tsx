export const LjkLiveScannerModal = (_: Record<string, unknown>) => null;
