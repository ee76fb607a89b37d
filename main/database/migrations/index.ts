import { AddAdvancePaymentMethod1792100000000 } from "./AddAdvancePaymentMethod1792100000000.ts"
import { AddAgreementAcceptances1792300000000 } from "./AddAgreementAcceptances1792300000000.ts"
import { AddBackupLogs1784000000000 } from "./AddBackupLogs1784000000000.ts"
import { AddBreakEvenToCompanies1787000000000 } from "./AddBreakEvenToCompanies1787000000000.ts"
import { AddCanViewCashToEmployees1791900000000 } from "./AddCanViewCashToEmployees1791900000000.ts"
import { AddCanViewProfitToEmployees1791800000000 } from "./AddCanViewProfitToEmployees1791800000000.ts"
import { AddCarrierPaymentConcept1788100000000 } from "./AddCarrierPaymentConcept1788100000000.ts"
import { AddCategories1788200000000 } from "./AddCategories1788200000000.ts"
import { AddComboComponents1792400000000 } from "./AddComboComponents1792400000000.ts"
import { AddComboRecipeToLines1792600000000 } from "./AddComboRecipeToLines1792600000000.ts"
import { AddCustomerAdvanceConcept1789900000000 } from "./AddCustomerAdvanceConcept1789900000000.ts"
import { AddCustomerAdvances1790000000000 } from "./AddCustomerAdvances1790000000000.ts"
import { AddCustomerArchiveAndAdvance1789800000000 } from "./AddCustomerArchiveAndAdvance1789800000000.ts"
import { AddCustomerPoints1791000000000 } from "./AddCustomerPoints1791000000000.ts"
import { AddDeliveries1789600000000 } from "./AddDeliveries1789600000000.ts"
import { AddDeliveriesCreatedIndex1793100000000 } from "./AddDeliveriesCreatedIndex1793100000000.ts"
import { AddDeliveryCompanies1789500000000 } from "./AddDeliveryCompanies1789500000000.ts"
import { AddEmployeeRoleId1791200000000 } from "./AddEmployeeRoleId1791200000000.ts"
import { AddFixedExpensePeriodBalance1790100000000 } from "./AddFixedExpensePeriodBalance1790100000000.ts"
import { AddFixedExpensePeriodIdToExpenses1790400000000 } from "./AddFixedExpensePeriodIdToExpenses1790400000000.ts"
import { AddFixedExpensePeriods1789400000000 } from "./AddFixedExpensePeriods1789400000000.ts"
import { AddFixedExpenses1789300000000 } from "./AddFixedExpenses1789300000000.ts"
import { AddInventoryMovements1789100000000 } from "./AddInventoryMovements1789100000000.ts"
import { AddInvoiceDateToPurchases1788300000000 } from "./AddInvoiceDateToPurchases1788300000000.ts"
import { AddInvoiceNumberToPurchases1788500000000 } from "./AddInvoiceNumberToPurchases1788500000000.ts"
import { AddIsAutoToPackagings1790200000000 } from "./AddIsAutoToPackagings1790200000000.ts"
import { AddIsDefaultToRoles1793600000000 } from "./AddIsDefaultToRoles1793600000000.ts"
import { AddIsFixedToExpenses1790300000000 } from "./AddIsFixedToExpenses1790300000000.ts"
import { AddLastLoginToEmployees1792200000000 } from "./AddLastLoginToEmployees1792200000000.ts"
import { AddLookupIndexes1792900000000 } from "./AddLookupIndexes1792900000000.ts"
import { AddNumbersAheadToFixedExpenses1793500000000 } from "./AddNumbersAheadToFixedExpenses1793500000000.ts"
import { AddOperationIdempotencyKeys1789200000000 } from "./AddOperationIdempotencyKeys1789200000000.ts"
import { AddOrderCreationOperation1792800000000 } from "./AddOrderCreationOperation1792800000000.ts"
import { AddPackagingValueToLines1791400000000 } from "./AddPackagingValueToLines1791400000000.ts"
import { AddPaymentAccountsToSuppliers1788400000000 } from "./AddPaymentAccountsToSuppliers1788400000000.ts"
import { AddProductCodeUniqueIndexes1790500000000 } from "./AddProductCodeUniqueIndexes1790500000000.ts"
import { AddProductCostAndPriceHistory1788700000000 } from "./AddProductCostAndPriceHistory1788700000000.ts"
import { AddProductProfitSubpermsToEmployees1792000000000 } from "./AddProductProfitSubpermsToEmployees1792000000000.ts"
import { AddProductPurchasable1780000000000 } from "./AddProductPurchasable1780000000000.ts"
import { AddPurchasePaymentSource1783000000000 } from "./AddPurchasePaymentSource1783000000000.ts"
import { AddPurchaseRefunds1793400000000 } from "./AddPurchaseRefunds1793400000000.ts"
import { AddPurchaseStatus1781000000000 } from "./AddPurchaseStatus1781000000000.ts"
import { AddPurchases1779000000000 } from "./AddPurchases1779000000000.ts"
import { AddReportIndexes1793000000000 } from "./AddReportIndexes1793000000000.ts"
import { AddRequestKeys1793300000000 } from "./AddRequestKeys1793300000000.ts"
import { AddRoleIsEditable1791300000000 } from "./AddRoleIsEditable1791300000000.ts"
import { AddRoles1791100000000 } from "./AddRoles1791100000000.ts"
import { AddSaleNotes1789700000000 } from "./AddSaleNotes1789700000000.ts"
import { AddSalePaymentSoftDelete1790600000000 } from "./AddSalePaymentSoftDelete1790600000000.ts"
import { AddSaleStatusHistory1791600000000 } from "./AddSaleStatusHistory1791600000000.ts"
import { AddSalesMonthIndex1793250000000 } from "./AddSalesMonthIndex1793250000000.ts"
import { AddSoldAtToSaleInvoices1791700000000 } from "./AddSoldAtToSaleInvoices1791700000000.ts"
import { AddSoldRecipeIndex1793700000000 } from "./AddSoldRecipeIndex1793700000000.ts"
import { AddSuppliers1778000000000 } from "./AddSuppliers1778000000000.ts"
import { AllowPriceLevelDeleteKeepingHistory1792700000000 } from "./AllowPriceLevelDeleteKeepingHistory1792700000000.ts"
import { Carriers1788000000000 } from "./Carriers1788000000000.ts"
import { CleanLegacyAppSettings1785000000000 } from "./CleanLegacyAppSettings1785000000000.ts"
import { CreateAlertsTables1786000000000 } from "./CreateAlertsTables1786000000000.ts"
import { DegradeRecipelessCombos1792500000000 } from "./DegradeRecipelessCombos1792500000000.ts"
import { EmployeeUserLinkAndCashBase1789000000000 } from "./EmployeeUserLinkAndCashBase1789000000000.ts"
import { ExpandFactoryRolesPermissions1791500000000 } from "./ExpandFactoryRolesPermissions1791500000000.ts"
import { InitialSchema1777224203982 } from "./InitialSchema1777224203982.ts"
import { PurchaseReceiveAndPayments1782000000000 } from "./PurchaseReceiveAndPayments1782000000000.ts"
import { RemoveAppColorModeSetting1788600000000 } from "./RemoveAppColorModeSetting1788600000000.ts"
import { RemoveIsWeightedFromProducts1788900000000 } from "./RemoveIsWeightedFromProducts1788900000000.ts"

/** The schema's history in the order in which it is applied; each is recorded under its name. */
export const migrations = {
  InitialSchema1777224203982,
  AddSuppliers1778000000000,
  AddPurchases1779000000000,
  AddProductPurchasable1780000000000,
  AddPurchaseStatus1781000000000,
  PurchaseReceiveAndPayments1782000000000,
  AddPurchasePaymentSource1783000000000,
  AddBackupLogs1784000000000,
  CleanLegacyAppSettings1785000000000,
  CreateAlertsTables1786000000000,
  AddBreakEvenToCompanies1787000000000,
  Carriers1788000000000,
  AddCarrierPaymentConcept1788100000000,
  AddCategories1788200000000,
  AddInvoiceDateToPurchases1788300000000,
  AddPaymentAccountsToSuppliers1788400000000,
  AddInvoiceNumberToPurchases1788500000000,
  RemoveAppColorModeSetting1788600000000,
  AddProductCostAndPriceHistory1788700000000,
  RemoveIsWeightedFromProducts1788900000000,
  EmployeeUserLinkAndCashBase1789000000000,
  AddInventoryMovements1789100000000,
  AddOperationIdempotencyKeys1789200000000,
  AddFixedExpenses1789300000000,
  AddFixedExpensePeriods1789400000000,
  AddDeliveryCompanies1789500000000,
  AddDeliveries1789600000000,
  AddSaleNotes1789700000000,
  AddCustomerArchiveAndAdvance1789800000000,
  AddCustomerAdvanceConcept1789900000000,
  AddCustomerAdvances1790000000000,
  AddFixedExpensePeriodBalance1790100000000,
  AddIsAutoToPackagings1790200000000,
  AddIsFixedToExpenses1790300000000,
  AddFixedExpensePeriodIdToExpenses1790400000000,
  AddProductCodeUniqueIndexes1790500000000,
  AddSalePaymentSoftDelete1790600000000,
  AddCustomerPoints1791000000000,
  AddRoles1791100000000,
  AddEmployeeRoleId1791200000000,
  AddRoleIsEditable1791300000000,
  AddPackagingValueToLines1791400000000,
  ExpandFactoryRolesPermissions1791500000000,
  AddSaleStatusHistory1791600000000,
  AddSoldAtToSaleInvoices1791700000000,
  AddCanViewProfitToEmployees1791800000000,
  AddCanViewCashToEmployees1791900000000,
  AddProductProfitSubpermsToEmployees1792000000000,
  AddAdvancePaymentMethod1792100000000,
  AddLastLoginToEmployees1792200000000,
  AddAgreementAcceptances1792300000000,
  AddComboComponents1792400000000,
  DegradeRecipelessCombos1792500000000,
  AddComboRecipeToLines1792600000000,
  AllowPriceLevelDeleteKeepingHistory1792700000000,
  AddOrderCreationOperation1792800000000,
  AddLookupIndexes1792900000000,
  AddReportIndexes1793000000000,
  AddDeliveriesCreatedIndex1793100000000,
  AddSalesMonthIndex1793250000000,
  AddRequestKeys1793300000000,
  AddPurchaseRefunds1793400000000,
  AddNumbersAheadToFixedExpenses1793500000000,
  AddIsDefaultToRoles1793600000000,
  AddSoldRecipeIndex1793700000000,
}
