import type { ComponentType } from 'react'

/** Steps of the payment that other parts of the program bring: its quotes, its kitchen. What nobody filled is not shown. */
export const checkoutSteps: Partial<Record<'quote' | 'order', ComponentType>> = {}
