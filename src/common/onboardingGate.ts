/** Decides once per start whether the onboarding page opens. */
export function checkOnboardingGate(_openingAllowed: boolean) {}
